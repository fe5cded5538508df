/*
 * Checks the workshop functions from the outside, as learners and a teacher would call them, on a
 * site filled with seeded courses. Most calls go through act, which finds the workshop by its
 * name, and on to call, which hands the function to the site under a user's id. Only the phase is
 * switched directly, by goTo. The expectations lean on the seed: who has handed in what, which
 * grades were given, and how many works there are.
 */
import type { SiteFunctionName } from '@contract/functions';
import type { WorkshopAccess, WorkshopSubmission, WorkshopTask } from '@contract/workshop';
import { type Site, createSite } from '../../app';
import { moduleContext } from '../../files';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import { storeUpload } from '../../uploads';
import { switchPhase } from './phases';
import { ASSESSMENT, CLOSED, EVALUATION, SETUP, SUBMISSION } from './records';
import { openWorkshop } from './rights';

const [POEM, ANIMAL, LETTER, STORM] = [
  'A poem for the pond',
  'Describe it, and let others draw it',
  'A letter to the writer',
  'The storm, told by eleven',
];

let site: Site;

beforeEach(() => {
  // Tests add, delete and switch phases, so each gets a site of its own and none depends on the
  // order they run in.
  site = createSite();
});

const moduleOf = (name: string) => site.state.records.modules.find((module) => module.name === name)!;
const call = (userid: number, name: string, args: object) =>
  site.control('act', { userid, function: `mod_workshop_${name}` as SiteFunctionName, args: { ...args } }) as never;
const act = (userid: number, workshop: string, name: string, args: object = {}) =>
  call(userid, name, { workshopid: moduleOf(workshop).instance, ...args }) as never;
const ownOf = (userid: number, workshop: string) =>
  (act(userid, workshop, 'get_user_submission') as { submission?: WorkshopSubmission }).submission;
const add = (userid: number, written: object = {}) =>
  act(userid, POEM, 'add_submission', { title: 'Newt', content: '<p>Wet.</p>', ...written }) as {
    submissionid: number;
    timemodified: number;
  };
/**
 * Opens the workshop as the teacher and calls switchPhase itself, without passing through the
 * site's functions.
 */
const goTo = (workshop: string, phase: number) => {
  const account = site.state.account(MARTA)!;
  switchPhase(openWorkshop({ site: site.state, account }, moduleOf(workshop).instance), phase);
};

// Columns: the phase, whether learners may write, whether they may assess. Writing and assessing
// are never open together.
test.each([
  [SETUP, false, false],
  [SUBMISSION, true, false],
  [ASSESSMENT, false, true],
  [EVALUATION, false, false],
  [CLOSED, false, false],
])('what learners may do in phase %i', (phase, mayWrite, mayAssess) => {
  // Handed in while the seeded poem workshop still takes work, before the phase moves. The update
  // further down is then refused for the phase and not for want of a submission.
  const { submissionid } = add(LENA);
  goTo(POEM, phase);
  expect(act(LENA, POEM, 'get_access') as WorkshopAccess).toMatchObject({
    canSubmit: true,
    creatingsubmissionallowed: mayWrite,
    modifyingsubmissionallowed: mayWrite,
    assessingallowed: mayAssess,
  });
  const trying = expect(() => call(LENA, 'update_submission', { submissionid, title: 'Newt', content: 'Dry.' }));
  (mayWrite ? trying.not : trying).toThrow();
});

test('everybody has one submission, which only its author changes, having seen the latest version', () => {
  const { submissionid, timemodified: known } = add(LENA);
  expect(() => add(LENA)).toThrow('already');
  // Sends the version from the first add each time. It is current for Lena's first change and
  // outdated for her second, which is why the same call passes once and then fails.
  const change = (userid: number, content: string) =>
    call(userid, 'update_submission', { submissionid, title: 'Newt', content, known });
  // Two different refusals: a classmate cannot even open the work, while the teacher can, but does
  // not own it.
  expect(() => change(SAMIR, 'Mine')).toThrow('may not see');
  expect(() => change(MARTA, 'Mine')).toThrow('your own');
  change(LENA, 'Dry.');
  expect(() => change(LENA, 'Damp.')).toThrow('meanwhile');
  expect(() => call(LENA, 'delete_submission', { submissionid, known })).toThrow('meanwhile');
  // Without a known version there is nothing to compare, so the deletion goes through.
  call(LENA, 'delete_submission', { submissionid });
  expect(ownOf(LENA, POEM)).toBeUndefined();
});

test('a submission keeps to the files that the workshop takes', () => {
  // Puts the files into a draft area first and returns its number, as a submission takes over
  // files from there.
  const upload = (...names: string[]) => {
    const files = names.map((name) => ({ name, type: 'text/plain', content: new TextEncoder().encode('Reeds.') }));
    return { attachmentsid: storeUpload(site.state, site.state.account(LENA)!, 0, files).itemid };
  };
  expect(() => add(LENA, { content: '' })).toThrow('a text or a file');
  expect(() => add(LENA, upload('a.txt', 'b.txt', 'c.txt'))).toThrow('At most 2');
  expect(() => add(LENA, upload('a.zip'))).toThrow('another type');
  // The three refused attempts must leave no record, or the next add would fail because something
  // is already handed in.
  expect(ownOf(LENA, POEM)).toBeUndefined();
  // An empty text is accepted here, since the draft holds a file.
  const { submissionid } = add(LENA, { content: '', ...upload('a.txt') });
  expect(ownOf(LENA, POEM)!.attachmentfiles).toMatchObject([{ filename: 'a.txt' }]);
  call(LENA, 'delete_submission', { submissionid });
  const contextid = moduleContext(moduleOf(POEM).id);
  expect(
    site.state.records.files.filter((file) => file.contextid === contextid && file.itemid === submissionid),
  ).toEqual([]);
});

test('the work of others is read by those who assess it, and by all once it is published', () => {
  const [samirs, chloes] = [ownOf(SAMIR, ANIMAL)!.id, ownOf(CHLOE, POEM)!.id];
  // Lena is one of Samir's assessors in the seed, but has no part in assessing Chloe's poem.
  expect(call(LENA, 'get_submission', { submissionid: samirs })).toMatchObject({ reviewedby: [{ grade: 20 }] });
  expect(() => call(LENA, 'get_submission', { submissionid: chloes })).toThrow('may not see');
  expect(act(LENA, LETTER, 'get_published_submissions')).toMatchObject({
    submissions: [{}, { title: 'About the dog' }],
  });
  expect(() => act(LENA, ANIMAL, 'get_grades_report', { groupid: 0, page: 0, perpage: 10 })).toThrow('Only teachers');
});

test('grades show when the workshop is closed', () => {
  const gradesOf = (workshop: string) => act(LENA, workshop, 'get_user_grades');
  expect(gradesOf(ANIMAL)).toEqual({ submissionlongstrgrade: '', assessmentlongstrgrade: '' });
  expect(ownOf(LENA, ANIMAL)).toMatchObject({ reviewedby: [], reviewedbycount: 0 });
  // Before closing, the grade must be missing altogether, not merely empty.
  expect(ownOf(LENA, ANIMAL)).not.toHaveProperty('submissiongrade');
  expect(gradesOf(LETTER)).toEqual({
    submissionlongstrgrade: '<p>19 / 20</p>',
    assessmentlongstrgrade: '<p>4 / 5</p>',
  });
  // The peer grade of 18 stays beside the teacher's 19, and it is the 19 that the text above shows
  // out of 20.
  expect(ownOf(LENA, LETTER)).toMatchObject({ submissiongrade: 18, submissiongradeover: 19, reviewedbycount: 1 });
});

test('the report goes page by page, and group by group', () => {
  const report = (groupid: number, page: number) =>
    act(MARTA, STORM, 'get_grades_report', { groupid, page, perpage: 10 }) as {
      submissions: WorkshopSubmission[];
      total: number;
    };
  // Eleven works at ten to a page: ten on page 0, one on page 1, and a total that still says 11.
  expect([report(0, 0).submissions.length, report(0, 1)]).toMatchObject([10, { submissions: [{}], total: 11 }]);
  const orchard = site.state.records.groups.find(({ name }) => name === 'The orchard')!.id;
  expect(report(orchard, 0).submissions.map(({ title }) => title)).toEqual([
    'Under the apple tree',
    'I slept',
    'It rained',
  ]);
});

test('with its phase a workshop gives everybody something to assess, and tasks that were missed', () => {
  const taskOf = (userid: number, code: string): WorkshopTask => {
    const { phases } = act(userid, POEM, 'get_phases') as { phases: { tasks: WorkshopTask[] }[] };
    return phases.flatMap(({ tasks }) => tasks).find((task) => task.code === code)!;
  };
  // Three states of a task: null while it can still be done, '1' when done, and an empty string
  // when the phase went by without it, as happens to Samir below.
  expect(taskOf(LENA, 'submit')).toMatchObject({ completed: null });
  add(LENA);
  expect(taskOf(LENA, 'submit')).toMatchObject({ completed: '1' });
  goTo(POEM, ASSESSMENT);
  expect(taskOf(SAMIR, 'submit')).toMatchObject({ completed: '' });
  // The seed plans no assessments for this workshop, so this one came with the switch of phase.
  // Chloe's is the only other poem, which makes the outcome certain.
  expect(act(LENA, POEM, 'get_reviewer_assessments')).toMatchObject({
    assessments: [{ submission: { title: 'The heron waits' } }],
  });
});
