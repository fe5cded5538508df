/*
 * Runs the feedback forms of the seeded site through its `act` control, as learners and as
 * teacher. The site is shared and reset before each test, so a test may hand in forms without
 * touching the next, but within a test the order of the calls matters. The expected counts rest on
 * the seeded responses. `submit` lets the tests give answers by position and turns them into the
 * ids that the function wants.
 */
import type { FeedbackAnswers } from '@contract/feedback';
import type { SiteAnswer, SiteArgs, SiteFunctionName } from '@contract/functions';
import { createSite } from '../../app';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';

const site = createSite();
// `void` drops the result, so that the hook returns nothing to the test runner.
beforeEach(() => void site.control('reset', {}));

const idOf = (wanted: string) => site.state.records.modules.find(({ name }) => name === wanted)!.instance;
const act = <Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>) =>
  site.control('act', { userid, function: name, args: { ...args } }) as SiteAnswer<Name>;
/** The answers stand in the order of the page; nothing leaves one out. */
const submit = (
  userid: number,
  form: string,
  page: number,
  given: (FeedbackAnswers[number] | null)[],
  back = false,
) => {
  const { items } = site.state.records.feedbacks.find(({ instance }) => instance === idOf(form))!;
  // The borders of the pages: with breaks at 4 and 7 among ten items they are [-1, 4, 7, 10], and
  // page 1 is what lies between 4 and 7.
  const breaks = [-1, ...items.flatMap(({ typ }, index) => (typ === 'pagebreak' ? index : [])), items.length];
  // Labels take no answer, so they must not use up a position in `given`.
  const asked = items.slice(breaks[page] + 1, breaks[page + 1]).filter(({ typ }) => typ !== 'label');
  // A null leaves its question out of the responses, whereas an empty text is sent as an empty
  // answer.
  const responses = Object.fromEntries(
    given.flatMap((answer, index) => (answer === null ? [] : [[asked[index].id, answer]])),
  );
  return act(userid, 'mod_feedback_submit_page', { feedbackid: idOf(form), page, responses, goPrevious: back });
};

const [POND, LETTERS, GUEST, ROPE, WATCH] = [
  'Half a year at the pond',
  'The letter box',
  'A guest for the reading club',
  'Was the rope long enough?',
  'The morning watch',
];

test('a form leads from page to page, holds back what is wrong, and takes it on the way back', () => {
  const feedbackid = idOf(POND);
  const go = (jumpto: number) => expect.objectContaining({ jumpto, completed: false });
  const resumes = () => act(LENA, 'mod_feedback_get_resume_page', { feedbackid }).goPage;
  // Nothing is filled in, so the required questions keep her on the page.
  expect(submit(LENA, POND, 0, [])).toEqual(go(0));
  // 13 is beyond the range of the numeric question, and 12 in the next call is still inside.
  expect(submit(LENA, POND, 0, [1, 13, []])).toEqual(go(0));
  expect(submit(LENA, POND, 0, [1, 12, []])).toEqual(go(1));
  expect(resumes()).toBe(1);
  // The empty answer holds her back when going on, but the same answers are taken on the way back.
  expect(submit(LENA, POND, 1, ['', 2])).toEqual(go(1));
  expect(submit(LENA, POND, 1, ['', 2], true)).toEqual(go(0));
  expect(submit(LENA, POND, 0, [1])).toEqual(go(1));
  // Whoever was not there is not asked where.
  expect(submit(LENA, POND, 0, [2])).toEqual(go(1));
  // The first question of this page depends on the answer that has just changed to 2, so it is
  // left out and no longer holds her back.
  expect(submit(LENA, POND, 1, [null, 2])).toEqual(go(2));
  // A list is no possible answer to a text question, so this throws instead of keeping her on the
  // page.
  expect(() => submit(LENA, POND, 2, [[1]])).toThrow('The form has changed meanwhile.');
  expect(submit(LENA, POND, 2, ['All of it'])).toMatchObject({ completed: true });
  // Handing in ends the begun response, so no values are left to go on from.
  expect(act(LENA, 'mod_feedback_get_current_values', { feedbackid })).toEqual({ values: {}, versions: {} });
  expect(() => submit(LENA, POND, 0, [2, 1])).toThrow('You have handed in this form already.');
  expect(() => submit(LENA, ROPE, 0, [1])).toThrow('This form is not open at the moment.');
  expect(() => submit(MARTA, POND, 0, [2, 1])).toThrow('This form is for the learners of the course.');
  expect(() => submit(LENA, GUEST, 0, ['Somebody', 'a guess'])).toThrow('Please answer the security question again.');
});

test('the analysis is worked out from the answers, for each group', () => {
  const feedbackid = idOf(POND);
  const south = site.state.records.groups.find(({ name }) => name === 'South bank')!.id;
  const analyse = (userid: number, groupid?: number) =>
    act(userid, 'mod_feedback_get_analysis', { feedbackid, groupid });
  // Lena has not handed in the form, so she gets the counts without the items.
  expect(analyse(LENA)).toEqual({ completedCount: 2, itemsCount: 7 });
  const [alone, thursdays, seen] = analyse(MARTA).items!;
  expect(alone).toMatchObject({ labels: ['Yes', 'No'], chartData: [1, 1] });
  // The average of 11 and 8 is 19 / 2 = 9.5.
  expect(thursdays).toMatchObject({ data: ['11', '8'], average: 9.5 });
  expect(seen.chartData).toEqual([1, 0, 1, 0]);
  // The group has just one of the two responses, the one with 11, so that is also its average.
  expect(analyse(MARTA, south)).toMatchObject({ completedCount: 1, items: [{}, { average: 11 }, {}, {}, {}, {}, {}] });
  expect(analyse(CHLOE).items).toHaveLength(7);
});

test('anonymous answers tell nobody whose they are', () => {
  const feedbackid = idOf(LETTERS);
  const args = { feedbackid, groupid: 0, page: 0, perpage: 20 };
  const analyse = () => act(MARTA, 'mod_feedback_get_analysis', { feedbackid });
  // Two anonymous responses are counted but not shown, since it takes three.
  expect(analyse()).toMatchObject({ completedCount: 2, items: [], warning: expect.stringContaining('3 responses') });
  expect(act(MARTA, 'mod_feedback_get_attempts', args).anonattempts).toEqual([]);
  // This is the third response, which opens the analysis for all of them.
  expect(submit(LENA, LETTERS, 0, [2, 'More frogs & fewer tests'])).toMatchObject({ completed: true });
  // Three choices but only two texts: an empty answer is not listed.
  expect(analyse().items).toMatchObject([
    { chartData: [1, 1, 1, 0] },
    { data: ['It is loud at the back.', 'More frogs &amp; fewer tests'] },
  ]);
  const { attempts, anonattempts } = act(MARTA, 'mod_feedback_get_attempts', args);
  expect([attempts.length, anonattempts.length]).toEqual([0, 3]);
  const { feedbackResponses } = site.state.records;
  // The records themselves are looked at too, as a name kept there would tell just as much as one
  // in an answer.
  const stored = feedbackResponses.filter((response) => response.feedbackid === feedbackid);
  for (const response of [...anonattempts, ...stored]) {
    expect(response).not.toHaveProperty('userid');
    expect(response).not.toHaveProperty('fullname');
  }
  // Samir is known to have answered, although no stored response bears his name.
  expect(() => submit(SAMIR, LETTERS, 0, [2, ''])).toThrow('You have handed in this form already.');
  expect(() => act(MARTA, 'mod_feedback_get_non_respondents', args)).toThrow('Nobody sees who answers this form.');
});

test('teachers page through all who answered, and see who did not', () => {
  const args = { feedbackid: idOf(WATCH), groupid: 0, perpage: 20 };
  const read = (page: number) => act(MARTA, 'mod_feedback_get_attempts', { ...args, page });
  // The totals count all responses, whatever the page.
  expect(read(0)).toMatchObject({ totalattempts: 45, totalanonattempts: 25 });
  const pages = [0, 1, 2].map(read);
  // At 20 a page the 45 come as 20, 20 and 5. A set drops repeated ids, so its size shows that no
  // response came twice or was lost.
  expect(new Set(pages.flatMap(({ attempts }) => attempts.map(({ id }) => id))).size).toBe(45);
  expect(new Set(pages.flatMap(({ anonattempts }) => anonattempts.map(({ id }) => id))).size).toBe(25);

  // Only the first page is sent, so Lena has begun but still counts among those who have not
  // answered.
  submit(LENA, POND, 0, [2, 3]);
  const missing = { ...args, feedbackid: idOf(POND), page: 0 };
  expect(act(MARTA, 'mod_feedback_get_non_respondents', missing)).toMatchObject({
    users: [{ userid: LENA, started: true }],
    total: 1,
  });
  expect(() => act(LENA, 'mod_feedback_get_attempts', missing)).toThrow('Only teachers read');
});
