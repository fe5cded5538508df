/*
 * Takes a learner through a feedback page by page and turns the finished answers into a response.
 * takePage checks whether the user may answer, merges the page into what was begun, and then
 * either goes on through goOn or ends through complete. Until then the answers live in one begun
 * record for each user and feedback; complete writes the response, notes the respondent and drops
 * that record. Which questions count is worked out anew from the merged answers each time, since
 * one answer can switch another question on or off.
 */
import type { UnixSeconds } from '@contract/common';
import type { FeedbackAnswers, FeedbackPageResult } from '@contract/feedback';
import { isCaptchaToken, useCaptchaToken } from '../../accounts/captcha';
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import { nextVersion, refuseUnseen } from '../../versions';
import type { Module } from '../../records/courses';
import { askedItems, checkAnswers, isWrong, pagesOf, withoutCaptcha } from './form';
import type { BegunResponse, FeedbackResponse, StoredFeedback } from './records';

/** A feedback as one user sees it. */
export interface OpenFeedback {
  readonly visitor: Visitor;
  readonly module: Module;
  readonly feedback: StoredFeedback;
}

/**
 * The assertion at the end relies on a stored feedback for each feedback module; addFeedback keeps
 * this by storing the instance of the lesson it has just added.
 */
export function openFeedback(visitor: Visitor, feedbackid: number): OpenFeedback {
  const module = openActivity(visitor, 'feedback', feedbackid);
  return { visitor, module, feedback: visitor.site.records.feedbacks.find(({ instance }) => instance === feedbackid)! };
}

/**
 * The opening second counts as open, the closing second no longer does. A timeclose of 0 means no
 * end, and a timeopen of 0 has always passed.
 */
export function isOpen({ visitor: { site }, feedback: { timeopen, timeclose } }: OpenFeedback): boolean {
  return timeopen <= site.now() && (!timeclose || timeclose > site.now());
}

/**
 * Asks the list of respondents and not the responses, because an anonymous response holds no
 * userid by which it could be found.
 */
export function hasSubmitted({ visitor: { site, account }, feedback }: OpenFeedback, userid = account.id): boolean {
  return site.records.feedbackRespondents.some(
    (respondent) => respondent.feedbackid === feedback.instance && respondent.userid === userid,
  );
}

/**
 * Returns the stored record itself, not a copy: goOn changes it in place, and complete removes it
 * by identity. There is at most one, as goOn adds a record just when this finds none.
 */
export function findBegun(
  { visitor: { site, account }, feedback }: OpenFeedback,
  userid = account.id,
): BegunResponse | undefined {
  return site.records.begunResponses.find(
    (response) => response.feedbackid === feedback.instance && response.userid === userid,
  );
}

/** The submitted ones of the people in the group, or of everybody. */
export function responsesOf({ visitor: { site }, feedback }: OpenFeedback, groupid = 0): FeedbackResponse[] {
  // Compares the groups noted when the response was handed in, so somebody who changes groups
  // later leaves their old responses where they were. A groupid of 0 stands for everybody.
  return site.records.feedbackResponses.filter(
    (response) => response.feedbackid === feedback.instance && (!groupid || response.groupids.includes(groupid)),
  );
}

/** Takes a page of the form, and says where to go on. On the way back it takes whatever was answered. */
export function takePage(
  open: OpenFeedback,
  page: number,
  given: FeedbackAnswers,
  goPrevious: boolean,
  known?: UnixSeconds,
): FeedbackPageResult {
  const { visitor, module, feedback } = open;
  if (roleIn(visitor, module.courseid) !== 'student') {
    refuse('nopermission', 'This form is for the learners of the course.');
  }
  if (!isOpen(open)) {
    refuse('notopen', 'This form is not open at the moment.');
  }
  if (hasSubmitted(open) && !feedback.isRepeated) {
    refuse('exists', 'You have handed in this form already.');
  }
  const begun = findBegun(open);
  // Compared as text, so a stored 3 equals a given "3", [1, 3] becomes "1,3", and a question
  // without an answer equals an empty one. Sending a page again unchanged thus needs no known
  // version. The versions are kept by page, so work on another page does not get in the way.
  if (Object.entries(given).some(([id, answer]) => String(begun?.answers[Number(id)] ?? '') !== String(answer))) {
    refuseUnseen(visitor, begun?.versions[page] ?? 0, known);
  }
  const pages = pagesOf(feedback.items);
  const items = pages[page] ?? [];
  const checked = checkAnswers(items, given);
  // Later entries win, so this page replaces its own earlier answers and leaves the other pages
  // alone. On the way back no token is checked, and checkCaptcha lets a stored token pass; keeping
  // an unchecked one here would let it through on the next way forward.
  const answers = { ...begun?.answers, ...(goPrevious ? withoutCaptcha(items, checked) : checked) };
  // Works on the merged answers, so what was just given already decides which pages have something
  // to ask. A page on which no question is asked is skipped in both directions.
  const isAsked = (index: number) => askedOn(open, index, answers).length > 0;
  if (goPrevious) {
    // Without an earlier page that asks something this is -1, which becomes page 0 below.
    const before = pages.findLastIndex((_, index) => index < page && isAsked(index));
    return goOn(open, answers, page, Math.max(0, before));
  }
  // Nothing is stored in this case: the answers of the page are kept only once it is right, or on
  // the way back.
  if (hasWrong(open, page, answers)) {
    return { jumpto: page, completed: false };
  }
  // Comes after the check for wrong answers, because it uses up the token. The other way round, a
  // page sent back for a different mistake would cost the user their token.
  checkCaptcha(open, page, answers);
  const next = pages.findIndex((_, index) => index > page && isAsked(index));
  // An earlier page can have become wrong meanwhile, for instance when a changed answer brings up
  // a required question there. It matters only when no later page is left: at the end of three
  // pages with a gap on page 1, the user goes to page 1 instead of finishing.
  const missing = pages.findIndex((_, index) => hasWrong(open, index, answers));
  return next < 0 && missing < 0 ? complete(open, answers) : goOn(open, answers, page, next < 0 ? missing : next);
}

/**
 * The conditions are worked out over the whole form, since a question may depend on one from
 * another page. The match is by identity, so askedItems and pagesOf have to hand back the very
 * objects in items.
 */
function askedOn({ feedback: { items } }: OpenFeedback, page: number, answers: FeedbackAnswers) {
  const asked = askedItems(items, answers);
  return (pagesOf(items)[page] ?? []).filter((item) => asked.includes(item));
}

/**
 * A required question that is not asked cannot hold anybody up, because just the asked ones are
 * looked at.
 */
function hasWrong(open: OpenFeedback, page: number, answers: FeedbackAnswers): boolean {
  return askedOn(open, page, answers).some((item) => isWrong(item, answers[item.id]));
}

/** Each answer counts once, and for the whole of this response. */
function checkCaptcha(open: OpenFeedback, page: number, answers: FeedbackAnswers): void {
  const { site } = open.visitor;
  const captcha = askedOn(open, page, answers).find(({ typ }) => typ === 'captcha');
  const token = captcha && String(answers[captcha.id]);
  // A token equal to the stored one was used up when it was first taken, so sending the page again
  // must not use it twice. After complete has dropped the begun record, the next response needs a
  // new one.
  if (!captcha || token === findBegun(open)?.answers[captcha.id]) {
    return;
  }
  if (!isCaptchaToken(site, token)) {
    refuse('invalidvalue', 'Please answer the security question again.');
  }
  useCaptchaToken(site, token);
}

/** A response begins with its first answer. */
function goOn(open: OpenFeedback, answers: FeedbackAnswers, answered: number, page: number): FeedbackPageResult {
  const { site, account } = open.visitor;
  const begun = findBegun(open);
  // Only the page just answered gets a new version; the others keep theirs, so what a caller knows
  // of them stays valid.
  const timemodified = nextVersion(open.visitor, begun?.versions[answered] ?? 0);
  const versions = { ...begun?.versions, [answered]: timemodified };
  if (begun) {
    Object.assign(begun, { answers, page, versions });
  } else if (Object.keys(answers).length) {
    // Reached when nothing was begun and there is an answer to keep. Leafing through without
    // answers leaves no record, though the caller still gets a version.
    const feedbackid = open.feedback.instance;
    site.records.begunResponses.push({ feedbackid, userid: account.id, answers, page, versions });
  }
  return { jumpto: page, completed: false, timemodified };
}

function complete(open: OpenFeedback, answers: FeedbackAnswers): FeedbackPageResult {
  const { visitor, module, feedback } = open;
  const { site, account } = visitor;
  const { records } = site;
  const { instance: feedbackid, isanonymous, items, page_after_submit, siteaftersubmit } = feedback;
  // Answers to questions that are no longer asked fall away here. Whoever names a place and then
  // goes back to say they were at the pond hands in no place. An asked question without an answer
  // is kept as an empty text.
  const asked = askedItems(items, answers).map(({ id }) => [id, answers[id] ?? ''] as const);
  // Both numbers are read before the push, so the first response of a feedback gets number 1,
  // while id counts over all feedbacks. For an anonymous form the spread adds no userid at all.
  records.feedbackResponses.push({
    id: records.feedbackResponses.length + 1,
    feedbackid,
    number: responsesOf(open).length + 1,
    time: site.now(),
    answers: Object.fromEntries(asked),
    ...(!isanonymous && { userid: account.id }),
    groupids: records.groups
      .filter(({ courseid, userids }) => courseid === module.courseid && userids.includes(account.id))
      .map(({ id }) => id),
  });
  // Whoever hands in a repeatable form again is in the list already and must not appear twice.
  if (!hasSubmitted(open)) {
    records.feedbackRespondents.push({ feedbackid, userid: account.id });
    records.feedbackRespondents.sort((one, other) => one.userid - other.userid);
  }
  const begun = findBegun(open);
  // A form finished in one go was never begun; then begun is undefined and the filter removes
  // nothing. The array is replaced, so it has to be read from the records again afterwards.
  records.begunResponses = records.begunResponses.filter((other) => other !== begun);
  return { jumpto: 0, completed: true, completionpagecontents: page_after_submit, siteaftersubmit };
}
