/*
 * Plays rounds of assessing through the site functions, as reviewers, authors and a teacher, on a
 * seeded site. The helpers find records by workshop and people, switch phases and fill in forms;
 * the tests then compare what different people may do and read at different moments. Within a test
 * the order of steps matters, because saves, evaluations and changes of phase build on each other.
 */
import type { SiteAnswer, SiteArgs, SiteFunctionName } from '@contract/functions';
import type { WorkshopAssessmentForm, WorkshopFormValue } from '@contract/workshop';
import { type Site, createSite } from '../../app';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import { AMINA, OSKAR } from '../../seed/weather-class';
import { APP_SERVICE, makeToken } from '../../sign-in';
import { storeUpload } from '../../uploads';
import { switchPhase } from './phases';
import { CLOSED, EVALUATION } from './records';
import { openWorkshop } from './rights';

const [POND, ANIMAL, ICE, WORDS, STORM] = [
  'A pond of one square metre',
  'Describe it, and let others draw it',
  'Explain it to a six-year-old',
  'Sixty words, and not the end',
  'The storm, told by eleven',
];
/**
 * The highest answer to each criterion of the pond, so an assessment with them is worth the full
 * 20.
 */
const GOOD_POND = [{ grade: 10 }, { grade: 5 }, { grade: 3 }];

let site: Site;

// A new site for each test, as the tests change phases, weights and grades in its records.
beforeEach(() => {
  site = createSite();
});

const act = <Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>) =>
  site.control('act', { userid, function: name, args: { ...args } }) as SiteAnswer<Name>;
const instanceOf = (workshop: string) => site.state.records.modules.find(({ name }) => name === workshop)!.instance;
/**
 * Goes past the site functions and switches the phase directly, with the workshop opened as the
 * teacher.
 */
const goTo = (workshop: string, phase: number) =>
  switchPhase(openWorkshop({ site: site.state, account: site.state.account(MARTA)! }, instanceOf(workshop)), phase);
/**
 * Gives the stored record, not a description of it. A test that keeps it sees later changes,
 * including fields that readers are not shown.
 */
const find = (workshop: string, of: number, by: number) => {
  const { workshopSubmissions, workshopAssessments } = site.state.records;
  const { id } = workshopSubmissions.find((own) => own.instance === instanceOf(workshop) && own.userid === of)!;
  return workshopAssessments.find(({ submissionid, reviewerid }) => submissionid === id && reviewerid === by)!;
};
const read = (userid: number, assessmentid: number) => act(userid, 'mod_workshop_get_assessment', { assessmentid });
const openForm = (userid: number, assessmentid: number) =>
  act(userid, 'mod_workshop_get_assessment_form', { assessmentid });

/** Sends the form with these answers, one for each criterion. */
function assess(
  userid: number,
  assessmentid: number,
  answers: readonly object[],
  more: Partial<SiteArgs<'mod_workshop_save_assessment'>> = {},
) {
  // Answers travel as one flat record, with the place of the criterion in each key: the grade of
  // the first is grade__idx_0. The ids come from the form itself, since a save is refused when
  // they do not match. A criterion without an answer here still sends its dimensionid and a
  // gradeid of 0.
  const values = openForm(userid, assessmentid).fields.flatMap(({ dimensionid }, index) =>
    Object.entries({ dimensionid, gradeid: 0, ...answers[index] }).map(([name, value]) => [
      `${name}__idx_${index}`,
      value,
    ]),
  );
  const data = Object.fromEntries(values);
  return act(userid, 'mod_workshop_save_assessment', { assessmentid, data, feedbackauthor: 'Good!', ...more });
}

/**
 * Level ids are made up by the form, so a test names a level by its place and looks the id up.
 */
const levelOf = ({ fields }: WorkshopAssessmentForm, criterion: number, place: number) => ({
  chosenlevelid: fields[criterion].fields![place].levelid,
});

// Comments alone earn the full 20, as there is no value that could take anything away. The levels
// need the form to answer, which is why each row has a function.
test.each<[strategy: string, string, of: number, (form: WorkshopAssessmentForm) => WorkshopFormValue[], number]>([
  ['points and a scale', POND, SAMIR, () => [{ grade: '10' }, { grade: '0' }, { grade: '2' }], 12.5],
  ['comments', ANIMAL, CHLOE, () => [{ peercomment: 'The legs.' }, { peercomment: 'The tail.' }], 20],
  ['errors', WORDS, CHLOE, () => [{ grade: '1' }, { grade: '0' }, { grade: '1', peercomment: 'Marlowe!' }], 10],
  ['levels', ICE, SAMIR, (form) => [levelOf(form, 0, 1), levelOf(form, 1, 2)], 15],
])('an assessment by %s is worth what was answered to all criteria', (_, workshop, of, answer, grade) => {
  const { id } = find(workshop, of, LENA);
  const form = openForm(LENA, id);
  // An unanswered criterion has an empty grade or no level, and a gradeid of 0 because no answer
  // is stored yet.
  expect(form.current.every((value) => !value.grade && !value.chosenlevelid && !value.gradeid)).toBe(true);
  const answers = answer(form);
  // The last criterion is left out, left blank, or answered out of range. A level id of 1 is out
  // of range too, since those of a criterion start at a hundred times its id.
  for (const missing of [{}, { grade: '', peercomment: ' ' }, { grade: -1, chosenlevelid: 1 }]) {
    expect(() => assess(LENA, id, [...answers.slice(0, -1), missing])).toThrow('each criterion');
  }
  // The refused forms have left no grade behind.
  expect(read(LENA, id).grade).toBeUndefined();
  expect(assess(LENA, id, answers)).toMatchObject({ grade });
  // What was sent comes back unchanged, although values are stored counted from 0 and shifted
  // again for the form.
  expect(openForm(LENA, id).current).toMatchObject(answers);
  expect(act(LENA, 'mod_workshop_get_reviewer_assessments', { workshopid: instanceOf(workshop) })).toMatchObject({
    assessments: expect.arrayContaining([expect.objectContaining({ id, grade })]),
  });
});

test('the form of an unknown strategy has no fields, and is not taken', () => {
  const { id } = find(STORM, OSKAR, AMINA);
  // Without criteria the strategy is never looked up, so an unknown one gives an empty form
  // instead of an error.
  expect(openForm(AMINA, id)).toEqual({ fields: [], current: [], dimensionsinfo: [] });
  expect(() => assess(AMINA, id, [])).toThrow('only be filled in on the site');
});

test('what the author has to be told, with its files, is read by the author once the workshop is closed', async () => {
  const { id } = find(POND, SAMIR, LENA);
  // Puts the files into a draft of the reviewer. The id of the draft is what a save takes as
  // attachmentsid.
  const upload = (...names: string[]) => {
    const files = names.map((name) => ({ name, type: 'text/plain', content: new TextEncoder().encode('Reeds.') }));
    return { attachmentsid: storeUpload(site.state, site.state.account(LENA)!, 0, files).itemid };
  };
  // Markup without visible words counts as blank.
  expect(() => assess(LENA, id, GOOD_POND, { feedbackauthor: '<p>&nbsp;</p>' })).toThrow('to the author');
  // Three files are one too many. The read that follows shows that the refusal came before the
  // remark was stored.
  expect(() => assess(LENA, id, GOOD_POND, upload('a.txt', 'b.txt', 'c.txt'))).toThrow('At most 2');
  expect(read(LENA, id)).toMatchObject({ feedbackauthor: '', feedbackattachmentfiles: [] });
  assess(LENA, id, GOOD_POND, upload('a.txt'));
  const [{ fileurl }] = read(LENA, id).feedbackattachmentfiles;
  const fetchAs = async (userid: number) => {
    const { token } = makeToken(site.state, userid, APP_SERVICE);
    return (await site.app.request(fileurl, { headers: { authorization: `Bearer ${token}` } })).status;
  };
  // While the workshop is open the reviewer and the teacher get the file, but its addressee does
  // not.
  expect([await fetchAs(LENA), await fetchAs(MARTA), await fetchAs(SAMIR)]).toEqual([200, 200, 403]);
  expect(() => read(SAMIR, id)).toThrow('may not see');
  goTo(POND, CLOSED);
  // Closing opens the file to the author of the work, and not to other learners.
  expect([await fetchAs(SAMIR), await fetchAs(CHLOE)]).toEqual([200, 403]);
  expect(read(SAMIR, id)).toMatchObject({ grade: 20, feedbackauthor: 'Good!' });
  expect(() => assess(LENA, id, GOOD_POND)).toThrow('no assessments at the moment');
});

test('a newer version is not replaced unseen; what the teacher decides meanwhile is none', () => {
  const { id } = find(POND, SAMIR, LENA);
  const evaluate = (known: number) =>
    act(MARTA, 'mod_workshop_save_assessment_evaluation', { assessmentid: id, text: '', weight: 3, grade: '', known });
  // The teacher sets the weight to 3 before the reviewer has saved. That renews timemodified but
  // not assessed.
  const seen = evaluate(0).timemodified;
  // Still accepted with known 0, because the evaluation was no newer version of the reviewer's
  // work. The weight of 9 is ignored, as a reviewer may not allocate.
  const { timemodified } = assess(LENA, id, GOOD_POND, { known: 0, weight: 9 });
  expect(read(LENA, id).weight).toBe(3);
  expect(() => assess(LENA, id, GOOD_POND, { known: 0 })).toThrow('meanwhile');
  // The other way round it does count: the reviewer's save renewed timemodified, so the teacher
  // has to look again.
  expect(() => evaluate(seen)).toThrow('meanwhile');
  evaluate(timemodified);
  // The time of the reviewer's own save is still good after a second evaluation.
  assess(LENA, id, GOOD_POND, { known: timemodified });
  // A teacher may open the assessment of somebody else, but not fill it in. In an assessment of
  // her own the weight she sends is taken.
  expect(() => assess(MARTA, id, GOOD_POND)).toThrow('Somebody else');
  assess(MARTA, find(POND, SAMIR, MARTA).id, GOOD_POND, { weight: 4 });
  expect(find(POND, SAMIR, MARTA).weight).toBe(4);
});

test('an evaluation leaves the time of the work, and replaces none that its teacher had not seen', () => {
  goTo(POND, EVALUATION);
  const { submissionid } = find(POND, LENA, SAMIR);
  const read = () => act(MARTA, 'mod_workshop_get_submission', { submissionid });
  const { timemodified } = read();
  const evaluate = (known: number) => {
    const args = { submissionid, text: 'Well seen.', published: false, grade: '', known };
    return act(MARTA, 'mod_workshop_save_submission_evaluation', args).timemodified;
  };
  const first = evaluate(timemodified);
  // The work keeps its timemodified; the evaluation has a time of its own in gradeddate.
  expect(read()).toMatchObject({ timemodified, gradeddate: first, feedbackauthor: 'Well seen.' });
  expect(() => evaluate(timemodified)).toThrow('meanwhile');
  // Two evaluations may fall into the same second, and the later one must still get a higher
  // version.
  expect(evaluate(first)).toBeGreaterThan(first);
});

test('reviewers are graded by how close they come to each other, and the teacher has the last word', () => {
  const [samirs, chloes] = [find(POND, LENA, SAMIR), find(POND, LENA, CHLOE)];
  // Has to come before the switch, after which the reviewers are found graded by what they had
  // handed in.
  assess(CHLOE, chloes.id, GOOD_POND);
  goTo(POND, EVALUATION);
  // The two differ by 14 and 20, a distance of 6. Of at most 5 for assessing, 5 * (1 - 6 / 20)
  // leaves 3.5 to each.
  expect([samirs, chloes]).toMatchObject([
    { grade: 14, gradinggrade: 3.5 },
    { grade: 20, gradinggrade: 3.5 },
  ]);
  const evaluate = (userid: number, grade: string) =>
    act(userid, 'mod_workshop_save_assessment_evaluation', { assessmentid: samirs.id, text: 'Hm.', weight: 1, grade });
  expect(() => evaluate(SAMIR, '5')).toThrow('Only teachers');
  expect(() => evaluate(MARTA, '6')).toThrow('between 0 and 5');
  // A grade of 0 must not be taken for a missing one.
  evaluate(MARTA, '0');
  goTo(POND, CLOSED);
  expect(read(SAMIR, samirs.id)).toMatchObject({ gradinggrade: 3.5, gradinggradeover: 0, gradinggradeoverby: MARTA });
  // The author sees what the work was given, but neither the remark to the reviewer nor that the
  // teacher stepped in.
  expect(read(LENA, samirs.id)).toMatchObject({ grade: 14, feedbackreviewer: '', gradinggradeoverby: 0 });
  evaluate(MARTA, '');
  expect(read(SAMIR, samirs.id).gradinggradeover).toBeUndefined();
});

test('the grade of a submission is that of its assessments until the teacher gives another one', () => {
  const { submissionid } = find(POND, LENA, SAMIR);
  const evaluate = (userid: number, grade: string) =>
    act(userid, 'mod_workshop_save_submission_evaluation', { submissionid, text: 'Hm.', published: true, grade });
  // Grades are written out when the workshop is closed, so it is closed before they are read.
  const gradeOf = () => {
    goTo(POND, CLOSED);
    return act(LENA, 'mod_workshop_get_user_grades', { workshopid: instanceOf(POND) }).submissionlongstrgrade;
  };
  // The 14 of one reviewer stands alone: an assessment that has not been made does not count as 0.
  expect(gradeOf()).toBe('<p>14 / 20</p>');
  expect(() => evaluate(LENA, '20')).toThrow('Only teachers');
  evaluate(MARTA, '0');
  expect(gradeOf()).toBe('<p>0 / 20</p>');
  const { submissions } = act(CHLOE, 'mod_workshop_get_published_submissions', { workshopid: instanceOf(POND) });
  expect(submissions).toMatchObject([{ id: submissionid }]);
  // The empty grade withdraws the 0, and the average of the assessments is back.
  evaluate(MARTA, '');
  expect(gradeOf()).toBe('<p>14 / 20</p>');
});
