/*
 * Turns the plans into the records with which a site starts. For each plan a lesson is added to
 * the course first, since its ids are needed for the feedback, its items and their pictures. The
 * items come next, because the answers in the plan are matched with them by position. One records
 * object is passed along and filled in place, and its lengths so far supply the next ids.
 */
import type { FeedbackAnswers, FeedbackItem } from '@contract/feedback';
import { fileRecord, moduleContext } from '../../files';
import type { School } from '../../seed/courses';
import { drawPond } from '../../seed/pictures';
import { isAnswerable } from './form';
import { type FeedbackPlan, type GivenPlan, type ItemPlan, PLANS } from './plans';
import type { FeedbackRecords, StoredFeedback } from './records';

/**
 * In seconds, like the times to which it is added.
 */
const DAY = 24 * 60 * 60;

export function seedFeedbacks(school: School): FeedbackRecords {
  const records: FeedbackRecords = {
    feedbacks: [],
    begunResponses: [],
    feedbackResponses: [],
    feedbackRespondents: [],
  };
  PLANS.forEach((plan) => addFeedback(school, records, plan));
  return records;
}

function addFeedback(school: School, records: FeedbackRecords, plan: FeedbackPlan): void {
  // What remains in settings is spread into the stored feedback, so a new field of the plan that
  // does not belong there has to be picked out here.
  const { section, name, about, groupmode, opens, closes, items: itemPlans, given, begun = [], ...settings } = plan;
  const lesson = { type: 'feedback', name, about, groupmode, tracking: 2 as const };
  const module = school.addLesson(school.findSection(section), lesson);
  // Left out and 0 differ: without a day the time is 0, no limit, while 0 days means now. A plan
  // with -2 gives now - 172800.
  const dayOf = (days?: number) => (days === undefined ? 0 : school.now + days * DAY);
  // The settings come after the defaults to replace them, and siteaftersubmit comes after the
  // settings so that the address with its placeholder filled in wins. The feedback is not in the
  // list yet, so the length is its own index: the second one starts its items at 101.
  const feedback: StoredFeedback = {
    instance: module.instance,
    timeopen: dayOf(opens),
    timeclose: dayOf(closes),
    page_after_submit: '',
    isanonymous: false,
    isRepeated: false,
    isPublished: false,
    ...settings,
    siteaftersubmit: settings.siteaftersubmit?.replace('@@site@@', school.files.address),
    items: makeItems(school, module.id, records.feedbacks.length * 100, itemPlans),
  };
  records.feedbacks.push(feedback);
  const feedbackid = feedback.instance;
  // Responses lie a day apart and the last is one day old, so the first of seventy is seventy days
  // old. The number starts at 1 for each feedback while the id runs on: the last plan gets ids 7
  // to 76.
  given.forEach(([userid, answers], index) => {
    const groups = school.records.groups.filter(({ userids }) => userid && userids.includes(userid));
    records.feedbackResponses.push({
      id: records.feedbackResponses.length + 1,
      feedbackid,
      number: index + 1,
      time: school.now - (given.length - index) * DAY,
      answers: nameAnswers(feedback.items, answers),
      ...(!feedback.isanonymous && { userid }),
      groupids: groups.filter(({ courseid }) => courseid === module.courseid).map(({ id }) => id),
    });
  });
  // Answers without a user drop out, as an empty array flattens to nothing, and repeated users
  // collapse: the 45 named mornings give nine respondents.
  const people = new Set(given.flatMap(([userid]) => userid ?? []));
  records.feedbackRespondents.push(...[...people].map((userid) => ({ feedbackid, userid })));
  records.begunResponses.push(
    ...begun.map(([userid, page, answers]) => {
      // Without versions each page counts as version 0 when takePage looks it up.
      return { feedbackid, userid, page, answers: nameAnswers(feedback.items, answers), versions: {} };
    }),
  );
}

function makeItems(school: School, moduleid: number, from: number, plans: readonly ItemPlan[]): FeedbackItem[] {
  // Uses the same sum as the ids below, so a condition can point at an item that is not built yet.
  // In the first plan the question about the pond is at index 1 and gets id 2, which becomes the
  // dependitem of the question that hangs on it. A name that is not found would give from itself,
  // the id of no item in this plan.
  const idOf = (wanted?: string) => from + 1 + plans.findIndex(({ name }) => name === wanted);
  // Numbers the answerable items alone, so it falls behind the ids: the question with id 2 in the
  // first plan has itemnumber 1.
  let count = 0;
  return plans.map(({ typ, name = '', label = '', text, required = false, after, ...settings }, index) => {
    const item = { id: from + 1 + index, typ, name, label, required, itemfiles: [] };
    return {
      ...item,
      ...(text?.includes('@@files@@') && { itemfiles: [addPicture(school, moduleid)] }),
      presentation: text ?? (Object.keys(settings).length ? JSON.stringify(settings) : ''),
      ...(isAnswerable({ typ }) && { itemnumber: ++count }),
      dependitem: after ? idOf(after[0]) : 0,
      dependvalue: after?.[1],
      ...(typ === 'captcha' && { captcha: { recaptchapublickey: 'pond-and-tower' } }),
    };
  });
}

function addPicture({ files }: School, moduleid: number): FeedbackItem['itemfiles'][number] {
  files.addPicture(moduleContext(moduleid), 'mod_feedback', 'item', 'pond.svg', drawPond());
  // Takes the last file of the store as the one just added, so nothing may be added between these
  // two lines.
  return fileRecord(files, files.all.at(-1)!);
}

/**
 * Pairs answers with answerable items by position. The begun [1] of the fourth plan becomes { 301:
 * 1 }. Too few answers leave the last questions out; one too many finds no item and throws.
 */
function nameAnswers(items: readonly FeedbackItem[], answers: GivenPlan): FeedbackAnswers {
  const asked = items.filter(isAnswerable);
  return Object.fromEntries(answers.map((answer, index) => [asked[index].id, answer]));
}
