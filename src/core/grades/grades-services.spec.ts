/*
 * Runs the grade helper against a started demo site whose survey reports a grade and an outcome.
 * Both come from maps that the test holds, so it can change a grade on the site's side while the
 * app still has the earlier answer. The first test goes through reading, changing, invalidating
 * and reading again, without a network and then with one. The second compares whole menus of
 * choices.
 */
import { TestBed } from '@angular/core/testing';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { surveyFeature } from '@site/features/survey';
import { LENA, SAMIR } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import { CoreGradesHelperProvider } from './grades-helper.service';
import { CoreGradesProvider } from './grades.service';

const BIOLOGY = 2;

test('the grade and the outcomes of an activity come with their present choices, without a network too', async () => {
  // `gradeOf` looks into these maps at each call, so a later `set` changes what the site answers
  // next.
  const marks = new Map([[SAMIR, { grade: 2, feedback: '<p>Well looked.</p>' }]]);
  const careful = new Map([[SAMIR, { grade: 1 }]]);
  vi.spyOn(surveyFeature.grades!, 'survey').mockReturnValue([
    { itemNumber: 0, name: 'Survey', max: ['Not yet', 'Done'], gradeOf: (userid) => marks.get(userid) },
    { itemNumber: 1001, name: 'Works carefully', max: ['Seldom', 'Always'], gradeOf: (userid) => careful.get(userid) },
  ]);
  const { server, site } = await startApp([], { account: DEMO_ACCOUNTS.teacher });
  const { id } = server.state.records.modules.find(({ name }) => name === 'How we learn at the pond')!;
  const helper = TestBed.inject(CoreGradesHelperProvider);
  const read = (userId: number) => helper.getGradeModuleItems(BIOLOGY, id, userId, undefined, site.getId());

  const samir = [
    { itemNumber: 0, grade: 2, gradeformatted: 'Done', feedback: '<p>Well looked.</p>' },
    { itemNumber: 1001, name: 'Works carefully', grade: 1, gradeformatted: 'Seldom' },
  ];
  expect(await read(SAMIR)).toMatchObject(samir);
  // Lena is in neither map: both items still come, without a grade and with an empty text.
  expect((await read(LENA)).map(({ grade, gradeformatted }) => [grade, gradeformatted])).toEqual([
    [undefined, ''],
    [undefined, ''],
  ]);

  careful.set(SAMIR, { grade: 2 });
  // This has to come before the network goes. The read after it shows that an invalidated answer
  // still serves while the site is out of reach.
  await TestBed.inject(CoreGradesProvider).invalidateUserGrades(BIOLOGY, SAMIR);
  server.reached = false;
  expect(await read(SAMIR)).toMatchObject(samir);
  server.reached = true;
  // Choices count from 1, so 2 is the second label, "Always". The empty object lets the first item
  // be anything.
  expect(await read(SAMIR)).toMatchObject([{}, { grade: 2, gradeformatted: 'Always' }]);
});

test.each<[string, Parameters<CoreGradesHelperProvider['makeGradesMenu']>[0], string | null, [string, number][]]>([
  [
    'points',
    3,
    null,
    [
      ['3', 3],
      ['2', 2],
      ['1', 1],
      ['0', 0],
    ],
  ],
  [
    'points given as text',
    '2',
    null,
    [
      ['2', 2],
      ['1', 1],
      ['0', 0],
    ],
  ],
  [
    'the labels of a scale',
    '-4',
    'Poor, Good,Very good',
    [
      ['Poor', 1],
      ['Good', 2],
      ['Very good', 3],
    ],
  ],
  ['a scale that the site does not describe', -4, null, []],
])('a grade menu offers no grade, then %s', async (_, gradingType, scale, choices) => {
  // The 7 is a module id, which the menu ignores. With -4 and no labels only the entry for no
  // grade is left.
  const menu = await TestBed.inject(CoreGradesHelperProvider).makeGradesMenu(gradingType, 7, 'Choose…', -1, scale);
  expect(menu.map(({ label, value }) => [label, value])).toEqual([['Choose…', -1], ...choices]);
});
