import type { LessonOfflineData, LessonOfflinePage } from '@contract/lesson';
import { takeStep } from './lesson-path';

const LONG = 'a'.repeat(100_000);

test.each<[answer: string, typed: string, isRight: boolean]>([
  ['frog', ' Frog ', true],
  ['frog', 'frogs', false],
  ['*', 'anything', true],
  ['<br>', '<br>', true],
  ['frog*', 'FROGS', true],
  ['*frog', 'a tree frog', true],
  ['a*frog*pond', 'a green\nfrog in the POND', true],
  ['a*frog*pond', 'a pond with a frog', false],
  ['ab*ba', 'aba', false],
  ['ab*b*ba', 'abba', false],
  ['*a*ab', 'aab', true],
  ['(a+)+.', '(a+)+.', true],
  ['(a+)+.', 'aaa', false],
  ['ΟΔΟΣ*', 'οδός', false],
  ['ΟΔΟΣ*', 'οδοσα', true],
  ['stra*ße', 'strasse', false],
  ['**************x', LONG, false],
  [`${'*a'.repeat(1000)}x`, LONG, false],
])('the answer "%.20s" fits "%.20s": %s', (answer, typed, isRight) => {
  const page = {
    page: { id: 1, qtype: 'shortanswer' },
    answers: [{ id: 1, answer, jumpto: 0, score: 1 }],
    nextpageid: 2,
  };
  const lesson = { maxattempts: 0 } as LessonOfflineData;
  const step = takeStep(lesson, [], page as unknown as LessonOfflinePage, { answer: typed });
  expect(step.correct).toBe(isRight);
});

test.each<[type: string, given: Record<string, string>, isAnswered: boolean]>([
  ['multichoice', { pageid: '1' }, false],
  ['multichoice', { pageid: '1', 'answer[91]': '1' }, true],
  ['matching', { 'response[91]': 'frog', 'response[92]': '' }, false],
  ['matching', { 'response[91]': 'frog', 'response[92]': 'toad' }, true],
  ['shortanswer', { pageid: '1', answer: ' ' }, false],
  ['essay', { answer: '<p>&nbsp;</p>' }, false],
])(
  'whether a question of type "%s" was answered depends on its form, which may be newer: %j',
  (qtype, given, isAnswered) => {
    const answers = [1, 2, 3, 4].map((id) => ({ id, answer: '', response: '', jumpto: 0, score: 0 }));
    const page = { page: { id: 1, qtype }, answers, nextpageid: 2 } as unknown as LessonOfflinePage;
    const step = takeStep({ maxattempts: 0 } as LessonOfflineData, [], page, given);
    expect(step.ignored !== 'unanswered').toBe(isAnswered);
  },
);
