/*
 * Carries a quiz attempt from its start to its end: opening, taking answers, keeping time and
 * adding up marks. Attempts are changed in place in the site's records. No timer runs; instead,
 * attemptsOf and openAttempt let followClock bring the state up to date before anybody looks at
 * it. Functions such as takeAnswers and finish do not check the time themselves, so requireRunning
 * has to come before them where time matters.
 */
import type { QuizAnswers, QuizAttempt, QuizPreflightData, QuizSequences } from '@contract/quiz';
import { openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import type { UserCall } from '../../functions/define';
import type { SiteState } from '../../state';
import { findTip, maxMark, pointsOf } from './marking';
import { questionsOf, readFormName } from './questions';
import { isMarkedIn, reviewOf } from './review-settings';
import type { StoredAttempt, StoredQuiz } from './records';

/** Seconds after the end in which what was typed until then may still arrive. */
const DELIVERY = 30;

/** An attempt of the user, with its quiz. */
export interface OpenAttempt {
  readonly quiz: StoredQuiz;
  readonly attempt: StoredAttempt;
}

/**
 * Goes through openActivity first, so that the caller's access is checked before the quiz is read.
 */
export function openQuiz(call: UserCall, quizid: number): StoredQuiz {
  return findQuiz(call.site, openActivity(call, 'quiz', quizid).instance);
}

/**
 * Expects an instance that exists, such as one from an opened activity or a stored attempt.
 */
export function findQuiz({ records }: SiteState, instance: number): StoredQuiz {
  return records.quizzes.find(({ id }) => id === instance)!;
}

/** All attempts of the user, with the state that the clock has brought them to. */
export function attemptsOf(site: SiteState, quiz: StoredQuiz, userid: number): StoredAttempt[] {
  const own = site.records.quizAttempts.filter((attempt) => attempt.instance === quiz.id && attempt.userid === userid);
  // Changes the stored attempts themselves, so even reading a list can finish or abandon one.
  own.forEach((attempt) => followClock(site, quiz, attempt));
  return own;
}

/**
 * Gives the stored attempt, not a copy: changes to it last. The password is checked only when
 * preflight data is given and the attempt is not over.
 */
export function openAttempt(call: UserCall, attemptid: number, preflight?: QuizPreflightData): OpenAttempt {
  // Searching by user as well makes somebody else's attempt look just like one that does not
  // exist.
  const attempt = call.site.records.quizAttempts.find(
    ({ id, userid }) => id === attemptid && userid === call.account.id,
  );
  if (!attempt) {
    refuse('notfound', 'There is no such attempt.');
  }
  const quiz = openQuiz(call, attempt.instance);
  // Must come before isOver, or an attempt whose time ran out would still ask for a password.
  followClock(call.site, quiz, attempt);
  if (preflight && !isOver(attempt)) {
    checkPassword(quiz, preflight);
  }
  return { quiz, attempt };
}

/** An attempt that the user reads again. */
export function openReview(call: UserCall, attemptid: number): OpenAttempt {
  const open = openAttempt(call, attemptid);
  const { quiz, attempt } = open;
  // Both are needed: the attempt is over, and the review settings for this kind of attempt,
  // preview or not, allow it to be read.
  if (!isOver(attempt) || !reviewOf(quiz, attempt.preview).attempt) {
    refuse('nopermission', 'You cannot read this attempt now.');
  }
  return open;
}

function isOver({ state }: StoredAttempt): boolean {
  return state === 'finished' || state === 'abandoned';
}

/**
 * A quiz without a password accepts whatever is given. Where one is set, leaving it out counts as
 * an empty text and is refused.
 */
export function checkPassword({ settings: { password } }: StoredQuiz, { quizpassword = '' }: QuizPreflightData): void {
  if (password && quizpassword !== password) {
    refuse('invalidpassword', 'This is not the password of the quiz.');
  }
}

/**
 * The value comes from a form, so it is compared with the text "1" and not with a number or true.
 */
export function checkGoggles({ settings: { goggles } }: StoredQuiz, given: QuizPreflightData): void {
  if (goggles && given['quizaccess_goggles'] !== '1') {
    refuse('invalidvalue', 'Put your goggles on before you start.');
  }
}

/** Why the user may not begin another attempt; empty when they may. */
export function hindrancesOf(call: UserCall, quiz: StoredQuiz): string[] {
  const { maxattempts } = quiz.settings;
  // A maximum of 0 means no limit. Every attempt counts, whatever its state.
  const isFull = maxattempts > 0 && attemptsOf(call.site, quiz, call.account.id).length >= maxattempts;
  return isFull && !isTeacher(call, quiz) ? ['You have no attempts left.'] : [];
}

/** Teachers only look at the quiz; the attempt that they make takes the place of the one before. */
export function startAttempt(call: UserCall, quiz: StoredQuiz): StoredAttempt {
  const { site, account } = call;
  const preview = isTeacher(call, quiz);
  const earlier = attemptsOf(site, quiz, account.id);
  // An open attempt is handed back before the limit is checked. Otherwise somebody on their last
  // attempt could not return to it.
  const open = earlier.find(({ state }) => state === 'inprogress' || state === 'overdue');
  if (open) {
    return open;
  }
  if (hindrancesOf(call, quiz).length) {
    refuse('full', 'You have no attempts left.');
  }
  const { records } = site;
  if (preview) {
    // Only closed attempts are left at this point, as an open one was returned above. This puts a
    // new array into the records, so a reference to the old one must not be kept across this call.
    records.quizAttempts = records.quizAttempts.filter((attempt) => !earlier.includes(attempt));
  }
  // The id is one more than the highest left, or 1 when there are none. A student with two earlier
  // attempts gets number 3; a preview is number 1. Each question gets a slot in the order of
  // questionsOf, which is why a slot's number minus one finds it later.
  const attempt: StoredAttempt = {
    id: Math.max(0, ...records.quizAttempts.map(({ id }) => id)) + 1,
    instance: quiz.id,
    userid: account.id,
    attempt: preview ? 1 : earlier.length + 1,
    state: 'inprogress',
    timestart: site.now(),
    timefinish: 0,
    currentpage: 0,
    preview,
    slots: questionsOf(quiz).map(() => ({ answers: {}, sequence: 1, isChecked: false })),
  };
  records.quizAttempts.push(attempt);
  return attempt;
}

/**
 * Without a time limit, timedue and timelastsubmit are both 0. The sum is left undefined unless
 * the review settings put marks at 2.
 */
export function describeAttempt(quiz: StoredQuiz, attempt: StoredAttempt): QuizAttempt {
  const { id, attempt: number, state, timestart, timefinish, currentpage, preview } = attempt;
  const timedue = dueTime(quiz, attempt);
  return {
    id,
    attempt: number,
    state,
    timestart,
    timefinish,
    currentpage,
    preview,
    timedue,
    timelastsubmit: timedue && timedue + quiz.settings.grace,
    sumgrades: reviewOf(quiz, preview).marks === 2 ? marksOf(quiz, attempt) : undefined,
  };
}

/** Nothing before the end, and until a teacher has read what only people can mark. */
export function marksOf(quiz: StoredQuiz, attempt: StoredAttempt): number | undefined {
  // Undefined stands for points that are still to be given. Questions without marks count as 0
  // here, so they never hold the result back.
  const points = questionsOf(quiz).map(({ plan, slot }) =>
    maxMark(plan) ? pointsOf(plan, attempt.slots[slot - 1], quiz.settings.preferredbehaviour) : 0,
  );
  const sum = points.reduce<number>((total, value) => total + (value ?? 0), 0);
  // One undefined among the points withholds the whole sum. Points below zero can pull a sum down,
  // but never under 0: 1 and -2 give 0.
  return attempt.state === 'finished' && !points.includes(undefined) ? Math.max(0, sum) : undefined;
}

export function maxMarks(quiz: StoredQuiz): number {
  return questionsOf(quiz).reduce((sum, { plan }) => sum + maxMark(plan), 0);
}

/** Takes what was typed, and obeys the buttons of questions. Each question that has changed goes one step on. */
export function takeAnswers({ quiz, attempt }: OpenAttempt, answers: QuizAnswers): QuizSequences {
  const given = new Map<number, Record<string, string>>();
  for (const [name, value] of Object.entries(answers)) {
    const { slot, part } = readFormName(attempt.id, name) ?? refuse('invalidvalue', 'This is no answer to this quiz.');
    // Fields of one question arrive separately and are joined here into one record, with sequence,
    // check and again beside the parts of the answer.
    given.set(slot, { ...given.get(slot), [part]: value });
  }
  const taken = [...given].map(([number, { sequence, check, again, ...parts }]) => {
    const slot = attempt.slots[number - 1] ?? refuse('invalidvalue', 'There is no such question.');
    // The sequence tells whether the page was up to date. If another window has moved the slot
    // from 1 to 2, a page that still sends 1 is refused; so is one that sends none, since that
    // becomes NaN.
    if (Number(sequence) !== slot.sequence) {
      refuse('changed', `Question ${number} was answered somewhere else meanwhile.`);
    }
    // A part never answered counts as empty, so sending it empty is no change.
    const isNew = Object.entries(parts).some(([part, value]) => (slot.answers[part] ?? '') !== value);
    if (isNew && isMarkedIn(attempt, slot)) {
      refuse('invalidvalue', `Question ${number} is marked already.`);
    }
    // Trying again is obeyed only while the question has a tip to show; otherwise the button is
    // passed over silently.
    const isAgain = again !== undefined && findTip(questionsOf(quiz)[number - 1].plan, slot) !== undefined;
    return { number, slot, parts, isNew, isChecked: check !== undefined, isAgain };
  });
  // Marked questions are left alone here. They come this far only when their answers are
  // unchanged.
  for (const { slot, parts, isNew, isChecked } of taken.filter((own) => !isMarkedIn(attempt, own.slot))) {
    Object.assign(slot.answers, parts);
    // Sending the same answer again without a check keeps the sequence, so saving repeatedly does
    // not outdate a page.
    if (isNew || isChecked) {
      slot.sequence++;
      // A new answer without a check clears the earlier one. With immediatefeedback, a changed and
      // checked slot goes from sequence 1 to 2 and checks grows by one; with another behaviour the
      // sequence still moves, but isChecked stays false.
      slot.isChecked = isChecked && quiz.settings.preferredbehaviour === 'immediatefeedback';
      slot.checks = (slot.checks ?? 0) + Number(slot.isChecked);
    }
  }
  // Opens the question again and moves its sequence on, while the answers and the number of checks
  // stay.
  for (const { slot } of taken.filter(({ isAgain }) => isAgain)) {
    slot.isChecked = false;
    slot.sequence++;
  }
  return Object.fromEntries(taken.map(({ number, slot }) => [number, String(slot.sequence)]));
}

/** Fails when no answers are taken any more. What was typed until the end may come a little later. */
export function requireRunning({ site }: UserCall, { quiz, attempt }: OpenAttempt, isDelivery = false): void {
  if (attempt.state === 'finished') {
    refuse('finished', 'This attempt is finished.');
  }
  const due = dueTime(quiz, attempt);
  // Due at 1600, an attempt is still in progress at 1620: ordinary calls are refused then, but a
  // delivery is taken until 1630. Overdue and abandoned attempts are refused either way.
  if (attempt.state !== 'inprogress' || (due && site.now() > due + (isDelivery ? DELIVERY : 0))) {
    refuse('timeover', 'The time for this attempt is over.');
  }
}

export function finish(site: SiteState, attempt: StoredAttempt, time = site.now()): void {
  Object.assign(attempt, { state: 'finished', timefinish: time });
}

/**
 * With a grace period the attempt waits as overdue and gets no finishing time yet; without one it
 * is finished now.
 */
export function endTime({ settings: { grace } }: StoredQuiz, site: SiteState, attempt: StoredAttempt): void {
  if (grace) {
    attempt.state = 'overdue';
  } else {
    finish(site, attempt);
  }
}

export function isTeacher(call: UserCall, quiz: StoredQuiz): boolean {
  return roleIn(call, openActivity(call, 'quiz', quiz.id).courseid) === 'teacher';
}

/**
 * Gives 0 when there is no time limit, which callers read as "no end".
 */
function dueTime({ settings: { timelimit } }: StoredQuiz, { timestart }: StoredAttempt): number {
  return timelimit && timestart + timelimit;
}

/** Nobody has to be there when the time is over. */
function followClock(site: SiteState, quiz: StoredQuiz, attempt: StoredAttempt): void {
  const due = dueTime(quiz, attempt);
  const now = site.now();
  // Waits for the delivery time to pass, so that late answers still meet an attempt in progress.
  if (due && attempt.state === 'inprogress' && now > due + DELIVERY) {
    if (quiz.settings.grace) {
      attempt.state = 'overdue';
    } else {
      // Finishes at the due time and not now, since the first look may come days later.
      finish(site, attempt, due);
    }
  }
  // Not an else: one call may pass through both steps. Started at 1000 with a limit of 600 and a
  // grace of 300, an attempt is overdue from 1631 and abandoned from 1901, even if nobody looked
  // in between. The grace counts from the due time.
  if (attempt.state === 'overdue' && now > due + quiz.settings.grace) {
    attempt.state = 'abandoned';
  }
}
