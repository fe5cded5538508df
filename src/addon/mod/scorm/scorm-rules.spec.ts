/*
 * Checks the rules for choosing an attempt, grading it, evaluating prerequisites and moving
 * through the contents. The functions under test take plain values, so small builders make
 * attempts and parts, and a snapshot maps part ids to saved elements. Prerequisites are tested
 * through makeToc, by reading `prereq` of the last entry, so the part with the condition has to
 * come last in its list.
 */
import type { Sco } from '@contract/scorm';
import {
  countAttemptsLeft,
  determineAttemptAndMode,
  getFirstSco,
  getNextScoFromToc,
  getPreviousScoFromToc,
  makeToc,
  rateAttempt,
} from './scorm-rules';

const STATUS = 'cmi.core.lesson_status';
/**
 * One flag per attempt, numbered from 1: (false, true) gives a finished attempt 1 and an open
 * attempt 2.
 */
const attempts = (...incomplete: boolean[]) =>
  incomplete.map((isOpen, index) => ({ number: index + 1, grade: -1, incomplete: isOpen }));

// Columns after the title: which attempts are open, maxattempt (0 means no limit), the mode asked
// for, newAttempt, forcenewattempt and the expected place. In the last row attempt 2 exceeds the
// limit of 1, so the finished attempt 1 is shown for review.
test.each([
  ['the first attempt', [], 0, 'normal', false, false, { attempt: 1, mode: 'normal', isNew: true }],
  ['an open attempt goes on', [false, true], 0, 'normal', true, true, { attempt: 2, mode: 'normal', isNew: false }],
  ['an open attempt is browsed', [true], 0, 'browse', false, false, { attempt: 1, mode: 'browse', isNew: false }],
  ['a finished attempt is shown', [false], 0, 'normal', false, false, { attempt: 1, mode: 'review', isNew: false }],
  ['a new attempt is wanted', [false], 0, 'normal', true, false, { attempt: 2, mode: 'normal', isNew: true }],
  ['the site wants a new one', [false], 2, 'normal', false, true, { attempt: 2, mode: 'normal', isNew: true }],
  ['no attempt is left', [false, false], 2, 'normal', true, true, { attempt: 2, mode: 'review', isNew: false }],
  ['the last one can go on', [false, true], 2, 'normal', false, false, { attempt: 2, mode: 'normal', isNew: false }],
  [
    'one too many does not count',
    [false, true],
    1,
    'normal',
    false,
    false,
    { attempt: 1, mode: 'review', isNew: false },
  ],
])('%s', (_, incomplete, maxattempt, mode, newAttempt, forcenewattempt, expected) => {
  const place = determineAttemptAndMode({ maxattempt, forcenewattempt }, attempts(...incomplete), { mode, newAttempt });
  // Compares only the listed keys, so `attemptToContinue`, which is 1 in the last row, goes
  // unchecked.
  expect(place).toMatchObject(expected);
});

// The number is the attempt being played. It goes on if it is at least the latest one, and is new
// if it is higher. In the last row 1 is below 2, so the usual choice applies, and the forced new
// attempt gets number 3.
test.each([
  ['finished meanwhile', [false], 1, { attempt: 1, mode: 'normal', isNew: false }],
  ['of which nothing was stored yet', [false], 2, { attempt: 2, mode: 'normal', isNew: true }],
  ['that another one has followed', [false, false], 1, { attempt: 3, mode: 'normal', isNew: true }],
])('after a reload an attempt %s goes on', (_, incomplete, attempt, expected) => {
  const choice = { mode: 'normal', newAttempt: false, attempt };
  const place = determineAttemptAndMode({ maxattempt: 0, forcenewattempt: true }, attempts(...incomplete), choice);
  expect(place).toMatchObject(expected);
});

test('an attempt that is still open counts as left', () => {
  const left = (maxattempt: number, ...incomplete: boolean[]) =>
    countAttemptsLeft({ maxattempt, forcenewattempt: false }, attempts(...incomplete));
  // An open last attempt is not counted as used: with a limit of 3, one finished and one open
  // attempt leave 3 - 1 = 2.
  expect([left(0, false), left(1, true), left(1, false), left(3, false, true)]).toEqual([Infinity, 1, 0, 2]);
});

/**
 * Snapshots refer to a part by its id, conditions by its identifier: part 2 is `S2`. `values`
 * comes last so that it can override any default, even `launch` with undefined.
 */
function part(id: number, values: Partial<Sco> = {}): Sco {
  const place = { parent: 'ORG', organization: 'ORG', title: `Part ${id}`, launch: 'a.html', isvisible: true };
  return { id, identifier: `S${id}`, type: 'sco', ...place, ...values };
}

test.each([
  ['highest', 90],
  ['average', 70],
  ['sum', 140],
  ['scoes', 1],
] as const)('the grade of an attempt: %s', (method, grade) => {
  // Part 3 has no values, so it adds no score, and the average is 140 / 2 = 70. It does keep the
  // attempt incomplete, while the asset is left out altogether.
  const scos = [part(1), part(2), part(3), part(4, { type: 'asset' })];
  const snapshot = {
    1: { [STATUS]: 'passed', 'cmi.core.score.raw': '90' },
    2: { [STATUS]: 'failed', 'cmi.core.score.raw': '50' },
  };
  expect(rateAttempt(method, scos, snapshot)).toEqual({ grade, incomplete: true });
});

// `S1` alone asks whether the part is done, which a failed one is not. `S9` is in no list and so
// counts as not attempted.
test.each([
  ['S1', true],
  ['S2', false],
  ['S1&S2', false],
  ['S1 | S2', true],
  ['~S2 & (S2="failed" | S1)', true],
  ['S2<>"failed"', false],
  ['S9="not attempted"', true],
])('what has to come first: %s', (prerequisites, prereq) => {
  const snapshot = { 1: { [STATUS]: 'passed' }, 2: { [STATUS]: 'failed' } };
  expect(makeToc([part(1), part(2), part(3, { prerequisites })], 'ORG', snapshot).at(-1)!.prereq).toBe(prereq);
});

// A count before braces is the least number of conditions that must hold. In `2*{QUIZZES, S5, (S3
// & S2)}` the first and third do, which is enough.
test.each([
  ['QUIZZES', true],
  ['QUIZZES="completed"', true],
  ['QUIZZES="passed"', true],
  ['READING', false],
  ['READING="incomplete"', true],
  ['LATER="not attempted"', true],
  ['ALL', false],
  ['S3', true],
  ['S3="completed"', true],
  ['S4', false],
  ['1*{S2, S5}', true],
  ['2*{S2,S5}', false],
  ['2*{QUIZZES, S5, (S3 & S2)} & ~S5', true],
  ['S5 | 3 * {S1,S2,S3}', true],
])(
  'a chapter is done with its parts, a page once it was opened, a set with enough of them: %s',
  (prerequisites, prereq) => {
    // Without a launch file a chapter has no status of its own, only that of its parts.
    const chapter = (id: number, identifier: string, parent = 'ALL') =>
      part(id, { identifier, parent, launch: undefined });
    // Chapters stand before their parts, since statuses are gathered from the end of the list
    // upwards. The hidden part 7 does not hold `QUIZZES` back, but the unopened page 4 leaves
    // `READING` incomplete, and with it `ALL`.
    const scos = [
      chapter(10, 'ALL', 'ORG'),
      chapter(11, 'QUIZZES'),
      part(1, { parent: 'QUIZZES' }),
      part(2, { parent: 'QUIZZES' }),
      part(7, { parent: 'QUIZZES', isvisible: false }),
      chapter(12, 'READING'),
      part(3, { parent: 'READING', type: 'asset' }),
      part(4, { parent: 'READING', type: 'asset' }),
      chapter(13, 'LATER'),
      part(5, { parent: 'LATER' }),
      part(6, { prerequisites }),
    ];
    // A start time is enough to complete the asset 3; parts 1 and 2 are judged by their status.
    const opened = { 'x.start.time': '20' };
    const snapshot = { 1: { ...opened, [STATUS]: 'passed' }, 2: { ...opened, [STATUS]: 'completed' }, 3: opened };
    expect(makeToc(scos, 'ORG', snapshot).at(-1)!.prereq).toBe(prereq);
  },
);

test('the contents lead past what cannot be opened', () => {
  // Each part but 2 and 5 has something that keeps it from opening or listing: no launch file,
  // hidden, an unmet condition or another organisation.
  const scos = [
    part(1, { launch: undefined }),
    part(2, { parent: 'S1' }),
    part(3, { isvisible: false }),
    part(4, { parent: 'S1', prerequisites: 'S2' }),
    part(5),
    part(6, { organization: 'OTHER' }),
  ];
  const toc = makeToc(scos, 'ORG', {});
  // Part 6 is dropped. `ORG` is no entry itself, so its children are at level 0 and those of `S1`
  // at level 1.
  expect(toc.map(({ level }) => level)).toEqual([0, 1, 0, 1, 0]);
  expect([getFirstSco(toc)?.id, getNextScoFromToc(toc, 2)?.id, getPreviousScoFromToc(toc, 2)?.id]).toEqual([
    2,
    5,
    undefined,
  ]);
  const later = makeToc(scos, 'ORG', { 2: { [STATUS]: 'completed' } });
  // Completing part 2 unlocks part 4, which is now the first one not done, the next after 2 and
  // the previous before 5.
  expect([getFirstSco(later)?.id, getNextScoFromToc(later, 2)?.id, getPreviousScoFromToc(later, 5)?.id]).toEqual([
    4, 4, 4,
  ]);
});
