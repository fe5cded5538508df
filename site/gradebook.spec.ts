/*
 * Checks the gradebook from outside, by calling the site's grade function as a learner or a
 * teacher. Each test builds its own site, reads rows by name or module, and in two cases changes
 * the state and reads again.
 */
import { createSite } from './app';
import { CHLOE, LENA, MARTA, SAMIR } from './seed/course-plans';

const BIOLOGY = 2;

/**
 * `userid` is who asks and `learner` whose grades are wanted. `rows` calls the site each time, so
 * it shows changes made in between.
 */
function openGradebook(userid: number) {
  const site = createSite();
  const read = (learner = userid) =>
    site.control('act', { userid, function: 'core_grade_get_items', args: { courseid: BIOLOGY, userid: learner } });
  return { ...site, rows: (learner?: number) => (read(learner) as Answer).items };
}

type Answer = { items: { itemname: string; depth: number; itemtype: string; [value: string]: unknown }[] };

test('the grade of a course follows from what the learner did and what the teacher gave', () => {
  const { rows, state, control } = openGradebook(LENA);
  const find = (name: string) => rows().find(({ itemname }) => itemname === name)!;
  const survey = 'How we learn at the pond';

  // 17 of 20 points are 85 %, and one of the three graded learners has more.
  expect(find('Winter')).toMatchObject({ depth: 2, grade: '17', range: '0–20', percentage: '85%', rank: '2/3' });
  expect(find('Pond diary: total')).toMatchObject({ depth: 2, percentage: '85%' });
  // A grade of 0 counts, unlike a missing one: its weight is 1 of 3 + 1 + 1 + 1, thus 16.7 %.
  expect(find('Ten Latin names, by heart')).toMatchObject({
    depth: 0,
    grade: '0',
    lettergrade: 'E',
    weight: '16.7%',
  });
  expect(find(survey)).toMatchObject({ depth: 1, grade: '', weight: '' });
  // Field work has 87.5 % and weighs 3, taking part has 100 %, a package 70 %, and both weigh 1 like the names.
  expect(find('Course total')).toMatchObject({ grade: '72.1' });

  const { instance: surveyid } = state.records.modules.find(({ name }) => name === survey)!;
  const answers = state.records.surveyAnswers.find((given) => given.surveyid === surveyid && given.userid === CHLOE)!;
  const args = { surveyid, answers: answers.answers };
  control('act', { userid: LENA, function: 'mod_survey_submit_answers', args });
  // The survey now shares the sixth of its category with one other part, which makes a twelfth,
  // 8.3 %. The category falls from 100 % to 94.4 %, as 8 of 9 points are 88.9 %, and the course to
  // 71.2.
  expect(find(survey)).toMatchObject({ grade: '8', range: '0–9', weight: '8.3%' });
  expect(find('Course total')).toMatchObject({ grade: '71.2' });
});

test('learners read their own grades, teachers those of everybody in their course', () => {
  expect(() => openGradebook(LENA).rows(SAMIR)).toThrow('You may see your own grades only.');
  expect(openGradebook(MARTA).rows(CHLOE)).not.toHaveLength(0);
  // Marta does not learn in this course, so she has no rows of her own.
  expect(openGradebook(MARTA).rows()).toHaveLength(0);
});

test('an activity that learners do not see does not count; the teacher sees it dimmed', () => {
  const { rows, state } = openGradebook(MARTA);
  const survey = state.records.modules.find(({ name }) => name === 'How we learn at the pond')!;
  const find = () => rows(SAMIR).find(({ cmid }) => cmid === survey.id);
  expect(find()).toMatchObject({ dimmed: false, weight: expect.stringContaining('%') });
  survey.visible = 0;
  expect(find()).toMatchObject({ dimmed: true, weight: '' });
});
