/*
 * Gives grades as a teacher and reads them back as learner and teacher, through the same calls an
 * app would make. The helper grade fills in a complete request, so that a test names only what
 * matters to it; statusOf, feedbackOf and itemsOf read the result, by default through the eyes of
 * the graded learner. Settings that a test needs are written into the records by change before the
 * first grade.
 */
import type { AssignmentFeedback } from '@contract/assignment';
import type { SiteFunctionName } from '@contract/functions';
import type { ModuleGradeItem } from '@contract/grades';
import { type Site, createSite } from '../../app';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import type { StoredAssignment } from './records';

const [FROGS, LETTER, MAP] = ['Why do frogs sing?', 'A letter from the pond', 'A map of our bank'];
const OUTCOME = {
  name: 'Names a source',
  itemNumber: 1000,
  options: [
    { value: 1, label: 'Not yet' },
    { value: 2, label: 'Always' },
  ],
};

let site: Site;

// Grades and settings of one test must not reach the next.
beforeEach(() => {
  site = createSite();
});

const moduleOf = (name: string) => site.state.records.modules.find((module) => module.name === name)!;
const ask = (userid: number, name: SiteFunctionName, args: Record<string, unknown>) =>
  site.control('act', { userid, function: name, args }) as Record<string, never>;
/**
 * Sends no known version, so these tests are not held up by the check for newer changes.
 */
const grade = (task: string, userid: number, given: object = {}, grader = MARTA) =>
  ask(grader, 'mod_assign_save_grade', {
    assignmentid: moduleOf(task).instance,
    userid,
    addattempt: false,
    applytoall: false,
    outcomes: {},
    plugindata: {},
    ...given,
  });
/**
 * Pass a teacher as the reader to see what is not released or belongs to a new attempt.
 */
const statusOf = (task: string, userid: number, reader = userid) =>
  ask(reader, 'mod_assign_get_submission_status', { assignmentid: moduleOf(task).instance, userid });
const feedbackOf = (...asked: Parameters<typeof statusOf>): AssignmentFeedback | undefined =>
  statusOf(...asked)['feedback'];
const itemsOf = (task: string, userid: number, reader = userid): ModuleGradeItem[] =>
  ask(reader, 'core_grade_get_module_items', {
    courseid: moduleOf(task).courseid,
    moduleid: moduleOf(task).id,
    userid,
  })['items'];
const comment = (text: string) => ({ plugindata: { assignfeedbackcomments_editor: { text, format: 1 } } });

function change(task: string, own: Partial<StoredAssignment & StoredAssignment['settings']>): void {
  const stored = site.state.records.assignments.find(({ instance }) => instance === moduleOf(task).instance)!;
  // Some fields lie on the assignment and others in its settings, so the values go to both. The
  // spread keeps the settings that are not named.
  Object.assign(stored, own, { settings: { ...stored.settings, ...own } });
}

test('a learner finds the grade, the comment and the outcomes, and what is not said again stays', () => {
  change(LETTER, { gradeInfo: { method: 'simple', grade: 20, scale: [], outcomes: [OUTCOME] } });
  grade(LETTER, SAMIR, { grade: 12.5, outcomes: { 1000: 2 }, ...comment('<p>Wet!</p>') });
  // Leaves out plugindata, so the comment from the line above has to survive the new grade.
  grade(LETTER, SAMIR, { grade: 13, outcomes: { 1000: 2 } });
  expect(feedbackOf(LETTER, SAMIR)).toMatchObject({ grade: { grader: MARTA, grade: 13 }, gradefordisplay: '13 / 20' });
  expect(feedbackOf(LETTER, SAMIR)?.plugins[0].editorfields[0].text).toBe('<p>Wet!</p>');
  expect(itemsOf(LETTER, SAMIR)).toMatchObject([{ grade: 13 }, { itemNumber: 1000, gradeformatted: 'Always' }]);
  // Here the grade is left out. Unlike a comment it does not survive that, and the work counts as
  // not graded.
  grade(LETTER, SAMIR, comment(''));
  expect(statusOf(LETTER, SAMIR)['lastattempt']).toMatchObject({ submission: { gradingstatus: 'notgraded' } });
});

test.each<[string, number, object, number?]>([
  ['a learner', SAMIR, { grade: 20 }, LENA],
  ['for somebody outside the course', 9, { grade: 20 }],
  ['below 0', SAMIR, { grade: -1 }],
  ['above the highest', SAMIR, { grade: 20.5 }],
  ['with an unknown outcome', SAMIR, { outcomes: { 7: 1 } }],
  ['with an attempt that the assignment does not allow', SAMIR, { addattempt: true }],
])('no grade %s', (_, userid, given, grader) => {
  expect(() => grade(LETTER, userid, given, grader)).toThrow();
  // The refusal has to come before anything is stored.
  expect(feedbackOf(LETTER, SAMIR)).toBeUndefined();
});

test('who has handed in nothing can have a grade, too', () => {
  // 0 is a real grade and must not be taken for a missing one.
  grade(LETTER, CHLOE, { grade: 0 });
  const { submissions } = ask(MARTA, 'mod_assign_get_submissions', { assignmentid: moduleOf(LETTER).instance });
  expect(submissions).toContainEqual(
    expect.objectContaining({ userid: CHLOE, id: 0, status: 'new', gradingstatus: 'graded' }),
  );
});

test('what has a grading form of its own is graded there', () => {
  change(LETTER, { gradeInfo: { method: 'rubric', grade: 20, scale: [], outcomes: [] } });
  expect(() => grade(LETTER, SAMIR, { grade: 12 })).toThrow('in a browser');
});

test('a team gets one grade, if the teacher wishes', () => {
  grade(MAP, LENA, { grade: 9 });
  // Chloe is in Lena's team but gets nothing unless applytoall is set.
  expect(feedbackOf(MAP, CHLOE)).toBeUndefined();
  grade(MAP, LENA, { grade: 10, applytoall: true });
  expect([LENA, CHLOE, SAMIR].map((userid) => feedbackOf(MAP, userid)?.grade.grade)).toEqual([10, 10, undefined]);
});

test('a further attempt begins empty, and its grade, too', () => {
  const { instance } = moduleOf(FROGS);
  const { assignmentSubmissions } = site.state.records;
  // A reopened attempt cannot be reopened again, so the last one is marked as handed in first.
  assignmentSubmissions.findLast((own) => own.instance === instance)!.status = 'submitted';
  grade(FROGS, LENA, { grade: 11, addattempt: true });
  // Attempt 2 was graded, so the new one is number 3.
  expect(statusOf(FROGS, LENA)['lastattempt']).toMatchObject({ submission: { status: 'reopened', attemptnumber: 3 } });
  expect(itemsOf(FROGS, LENA)).toMatchObject([{ grade: 11 }]);
  // The teacher's view follows the empty attempt 3, while Lena still sees the 11 of attempt 2.
  expect(itemsOf(FROGS, LENA, MARTA)[0].grade).toBeUndefined();
  expect(feedbackOf(FROGS, LENA, MARTA)?.gradefordisplay).toBe('');
});

test('learners see a grade when it is released', () => {
  change(LETTER, { markingworkflow: true });
  grade(LETTER, SAMIR, { grade: 12, ...comment('<p>Wet!</p>') });
  expect(feedbackOf(LETTER, SAMIR)).toMatchObject({ gradefordisplay: '', workflowstate: 'inreview' });
  // Searches the whole answer, so that the comment cannot slip through in some other field.
  expect(JSON.stringify(feedbackOf(LETTER, SAMIR))).not.toContain('Wet');
  expect(itemsOf(LETTER, SAMIR)[0].grade).toBeUndefined();
  expect(itemsOf(LETTER, SAMIR, MARTA)[0].grade).toBe(12);
  // A saved grade is put at the end of the list, so the last record is the one given above.
  site.state.records.assignmentGrades.at(-1)!.workflowstate = 'released';
  expect(feedbackOf(LETTER, SAMIR)?.gradefordisplay).toBe('12 / 20');
});
