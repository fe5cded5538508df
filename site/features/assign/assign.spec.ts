/*
 * Plays learners and teachers against a site built anew for each test, and checks what they may do
 * with an assignment from first draft to submission. Calls go through act, which turns a task's
 * name into its assignmentid; save, submit and attemptOf are short forms of it. Circumstances such
 * as dates, locks and extensions are written straight into site.state.records, and the next call
 * is expected to see them. The refusals are recognised by a piece of their message, so rewording
 * an error breaks tests here.
 */
import type { AssignmentAttempt, AssignmentSubmissionData } from '@contract/assignment';
import type { SiteFunctionName } from '@contract/functions';
import type { ActionEvent } from '@contract/overview';
import { type Site, createSite } from '../../app';
import { moduleContext } from '../../files';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import { storeUpload } from '../../uploads';
import { SUBMITTED } from './records';

const DAY = 24 * 60 * 60;
/**
 * Looked up by name in the seed, so these have to match it exactly. The first takes drafts and
 * wants the statement, the second is team work, and the third is handed in by saving.
 */
const [LETTER, MAP, TOWER] = ['A letter from the pond', 'A map of our bank', 'How high is the tower?'];

let site: Site;

// Tests change the records in place, so a shared site would carry locks and drafts from one test
// into the next.
beforeEach(() => {
  site = createSite();
});

const moduleOf = (name: string) => site.state.records.modules.find((module) => module.name === name)!;
/**
 * The args come last in the spread and could replace assignmentid. With never as the value type, a
 * property of the answer fits any expected type without a cast.
 */
const act = (userid: number, task: string, name: string, args: object = {}) =>
  site.control('act', {
    userid,
    function: `mod_assign_${name}` as SiteFunctionName,
    args: { assignmentid: moduleOf(task).instance, ...args },
  }) as Record<string, never>;
const attemptOf = (userid: number, task: string): AssignmentAttempt =>
  act(userid, task, 'get_submission_status')['lastattempt'];
const save = (userid: number, task: string, plugindata: AssignmentSubmissionData, submissionstatement = false) =>
  act(userid, task, 'save_submission', { plugindata, submissionstatement });
const submit = (userid: number, task: string, submissionstatement = false) =>
  act(userid, task, 'submit_submission', { submissionstatement });
const write = (text: string) => ({ onlinetext_editor: { text, format: 1 } });

/**
 * The files are stored as an upload of this user first; saving then refers to them by the item id
 * alone.
 */
function upload(userid: number, ...names: string[]): AssignmentSubmissionData {
  const content = new TextEncoder().encode('Reeds.');
  const files = names.map((name) => ({ name, type: 'text/plain', content }));
  return { files_filemanager: storeUpload(site.state, site.state.account(userid)!, 0, files).itemid };
}

/**
 * Reads the records past all access checks, and does not tell users apart: files of everybody's
 * work in the task are listed.
 */
const filesOf = (task: string) => {
  const contextid = moduleContext(moduleOf(task).id);
  const files = site.state.records.files.filter((file) => file.contextid === contextid);
  return files.filter(({ area }) => area === SUBMITTED.area).map(({ filename }) => filename);
};

/**
 * What a row leaves out becomes 0 or false in the test, which stands for no date and no lock.
 */
interface Circumstances {
  /** Days from now. */
  from?: number;
  /**
   * Also days from now, so -1 closed the assignment yesterday.
   */
  cutoff?: number;
  extension?: number;
  locked?: boolean;
  draft?: boolean;
}

test.each<[string, Circumstances, Partial<AssignmentAttempt>]>([
  ['nothing was written', {}, { canedit: true, cansubmit: false }],
  ['there is a draft', { draft: true }, { canedit: true, cansubmit: true }],
  ['it has not begun', { from: 1 }, { canedit: false }],
  ['it is closed', { draft: true, cutoff: -1 }, { canedit: false, cansubmit: false }],
  ['the learner has more time', { draft: true, cutoff: -1, extension: 2 }, { canedit: true, cansubmit: true }],
  ['the teacher has locked it', { draft: true, locked: true }, { canedit: false, cansubmit: false, locked: true }],
])('what a learner may do when %s', (_, { from = 0, cutoff = 0, extension = 0, locked = false, draft }, expected) => {
  const now = site.state.now();
  // 0 stays 0, meaning no date, instead of becoming the present moment. With -1 the result is now
  // - 86400.
  const date = (days: number) => days && now + days * DAY;
  // The draft has to be written before the dates and the lock are set, as a closed or locked
  // assignment would refuse it.
  if (draft) {
    save(LENA, LETTER, write('Dear family'));
  }
  const { instance } = moduleOf(LETTER);
  const { records } = site.state;
  const { settings } = records.assignments.find((own) => own.instance === instance)!;
  Object.assign(settings, { allowsubmissionsfrom: date(from), cutoffdate: date(cutoff) });
  records.assignmentExceptions.push({ id: 1, instance, userid: LENA, extensionduedate: date(extension), locked });
  expect(attemptOf(LENA, LETTER)).toMatchObject(expected);
  // For a teacher who looks at a learner's work, caneditowner carries the learner's right, while
  // canedit and cansubmit are about the teacher.
  const { lastattempt } = act(MARTA, LETTER, 'get_submission_status', { userid: LENA });
  expect(lastattempt).toMatchObject({ caneditowner: expected.canedit, canedit: false, cansubmit: false });
  // Nothing is saved yet: toThrow on the next line runs the function. The right that was reported
  // is thus compared with what a save really does.
  const trySaving = expect(() => save(LENA, LETTER, write('Dear aunt')));
  (expected.canedit ? trySaving.not : trySaving).toThrow();
});

test('a draft is handed in once, with the statement, and cannot be changed then', () => {
  save(LENA, LETTER, { ...write('Dear family'), ...upload(LENA, 'larva.txt', 'pond.txt') });
  // This save names no files, so those of the first one have to stay.
  save(LENA, LETTER, write('Dear aunt'));
  expect(filesOf(LETTER)).toEqual(['larva.txt', 'pond.txt']);
  // The refusal must leave the draft as it is, or the next line could not hand it in.
  expect(() => submit(LENA, LETTER)).toThrow('accept the statement');
  submit(LENA, LETTER, true);
  expect(attemptOf(LENA, LETTER)).toMatchObject({ canedit: false, submission: { status: 'submitted' } });
  expect(() => submit(LENA, LETTER, true)).toThrow('no draft');
  expect(() => save(LENA, LETTER, write('No!'))).toThrow();
});

test('too much is refused, and so is nothing', () => {
  // The tags must not count, yet have to separate words: read without a gap, the 151 paragraphs
  // would be one long word.
  expect(() => save(LENA, LETTER, write('<p>word</p>'.repeat(151)))).toThrow('151 words');
  expect(() => save(LENA, LETTER, upload(LENA, 'a.txt', 'b.txt', 'c.txt'))).toThrow('At most 2 files');
  expect(() => save(LENA, LETTER, write(''))).toThrow('nothing in it');
  // Id 0 and status new are what describeSubmission gives when nothing is stored, so none of the
  // refused saves left a trace.
  expect(attemptOf(LENA, LETTER).submission).toMatchObject({ id: 0, status: 'new' });
});

test('without drafts a save hands in, with the statement', () => {
  expect(() => save(LENA, TOWER, upload(LENA, 'shadow.txt'))).toThrow('accept the statement');
  expect(save(LENA, TOWER, upload(LENA, 'shadow.txt'), true)).toMatchObject({ status: 'submitted' });
  // Handed-in work stays open for changes here, but there is no draft that could be submitted.
  expect(attemptOf(LENA, TOWER)).toMatchObject({ canedit: true, cansubmit: false });
});

test('a team shares its work, which is handed in when each member has done so', () => {
  expect(attemptOf(LENA, MAP)).toMatchObject({
    submissiongroupname: 'North bank',
    submissiongroupmemberswhoneedtosubmit: [LENA],
    teamsubmission: { status: 'draft' },
  });
  save(LENA, MAP, write('Reeds: 15.'));
  // Chloe is not among those who still need to submit. Lena's save does not undo that, since
  // Lena's submit alone completes the work below.
  expect(() => submit(CHLOE, MAP)).toThrow('no draft');
  submit(LENA, MAP);
  expect(attemptOf(CHLOE, MAP).teamsubmission).toMatchObject({
    status: 'submitted',
    plugins: [{ editorfields: [{ text: 'Reeds: 15.' }] }, {}, {}],
  });
  expect(attemptOf(SAMIR, MAP).teamsubmission).toMatchObject({ id: 0 });
});

test('who has not seen the latest version replaces nothing, hands nothing in and grades nothing', () => {
  const known = Number(save(LENA, LETTER, write('Dear family'))['timemodified']);
  save(LENA, LETTER, write('Dear aunt'));
  // The statement is accepted, so that a refusal can come only from the outdated version.
  const args = { submissionstatement: true, known };
  expect(() => act(LENA, LETTER, 'save_submission', { ...args, plugindata: write('Dear dog') })).toThrow('meanwhile');
  expect(() => act(LENA, LETTER, 'submit_submission', args)).toThrow('meanwhile');
  const grade = { userid: LENA, grade: 3, addattempt: false, applytoall: false, outcomes: {}, plugindata: {}, known };
  expect(() => act(MARTA, LETTER, 'save_grade', grade)).toThrow('meanwhile');
  const { timemodified } = attemptOf(LENA, LETTER).submission!;
  const graded = act(MARTA, LETTER, 'save_grade', { ...grade, known: timemodified });
  // All of this may happen within one second, and the grade still has to count as newer than the
  // work.
  expect(graded['timemodified']).toBeGreaterThan(timemodified);
});

test('a copy on a device gets old with the work, not with that of others', () => {
  const { id: moduleid, courseid } = moduleOf(LETTER);
  const since = site.state.now() - 60;
  // Otherwise a recent change of the module itself could show up among the changes.
  site.state.records.modules.forEach((module) => (module.timemodified = 0));
  const changes = () =>
    site.control('act', {
      userid: LENA,
      function: 'core_course_get_module_changes',
      args: { courseid, modules: [{ moduleid, since }] },
    });
  save(SAMIR, LETTER, write('Dear Mum, it is dry here.'));
  expect(changes()).toEqual({ changes: [] });
  save(LENA, LETTER, write('Dear family'));
  expect(changes()).toEqual({ changes: [{ moduleid, names: ['submissions'] }] });
});

test('learners are reminded of their work until they have handed it in', () => {
  const reminders = () =>
    site.control('act', { userid: LENA, function: 'core_overview_get_events', args: { limit: 99 } }) as {
      events: ActionEvent[];
    };
  // Undefined once the event is gone, which the last expectation relies on.
  const find = () => reminders().events.find(({ name }) => name === LETTER)?.timesort;
  const { instance } = moduleOf(LETTER);
  const { duedate } = site.state.records.assignments.find((own) => own.instance === instance)!.settings;
  const extensionduedate = duedate + DAY;
  expect(find()).toBe(duedate);
  site.state.records.assignmentExceptions.push({ id: 1, instance, userid: LENA, extensionduedate, locked: false });
  save(LENA, LETTER, write('Dear family'));
  // A draft does not end the reminder; it only moves from the due date to the end of the
  // extension.
  expect(find()).toBe(extensionduedate);
  submit(LENA, LETTER, true);
  expect(find()).toBeUndefined();
});

test('the work of others is for their teachers', () => {
  // A learner who asks for the list gets an empty one, whereas asking for another learner's status
  // is an error.
  expect(act(LENA, LETTER, 'get_submissions')).toEqual({ canviewsubmissions: false, submissions: [] });
  expect(act(MARTA, LETTER, 'get_submissions')['submissions']).toMatchObject([{ userid: SAMIR }]);
  expect(() => act(LENA, LETTER, 'get_submission_status', { userid: SAMIR })).toThrow('your own work');
  expect(act(MARTA, LETTER, 'get_submission_status', { userid: SAMIR })['lastattempt']).toBeTruthy();
});
