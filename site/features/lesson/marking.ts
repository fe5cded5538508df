/*
 * Judges what a learner sent for a page and turns the stored steps of a retake into a grade. The
 * page type decides how the sent fields are matched to one stored answer, whose points and jump
 * then settle the result. Scoring works from the steps, not from the sent fields. Nothing here
 * changes its arguments or keeps state.
 */
import { isBlank } from '../../is-blank';
import type { LessonSettings, StoredLesson, StoredPage, StoredRetake, StoredStep, StoredWay } from './records';

type Given = Readonly<Record<string, string>>;

export interface Score {
  readonly earned: number;
  readonly total: number;
  /** Percentage. */
  readonly grade: number;
}

/** The answer that was hit; nothing when it fits none. */
export function findAnswer(page: StoredPage, data: Given): StoredWay | undefined {
  const { answers, type, multi } = page;
  const typed = (data['answer'] ?? '').trim();
  switch (type) {
    case 'shortanswer':
      // The first fit wins, so a narrow pattern must stand before a wider one.
      return answers.find(({ answer }) => fitsText(answer, typed));
    case 'numerical':
      return answers.find(({ answer }) => fitsNumber(answer, typed));
    case 'essay':
      return answers[0];
    case 'matching':
      // The first two answers are the outcomes, all right and otherwise; the rows come after them.
      return rowsOf(page).every(({ id, response }) => data[`response[${id}]`] === response) ? answers[0] : answers[1];
    default:
      return multi ? findChosen(answers, data) : answers.find(({ id }) => String(id) === data['answerid']);
  }
}

/** Whether anything was answered at all. */
export function isAnswered(page: StoredPage, data: Given): boolean {
  const values = Object.entries(data).filter(([name]) => name !== 'pageid');
  // Only essays are HTML.
  const isFilled = ([, value]: [string, string]) => (page.type === 'essay' ? !isBlank(value) : value.trim() !== '');
  // A matching page needs each row filled, and `every` passes on an empty list, hence the length.
  return page.type === 'matching' ? values.length > 0 && values.every(isFilled) : values.some(isFilled);
}

/** What belongs together in a page of type "matching". */
export function rowsOf({ answers }: StoredPage): StoredWay[] {
  return answers.slice(2);
}

export function isQuestion({ type }: StoredPage): boolean {
  return type !== 'content';
}

/** The last answer to each question counts. */
export function scoreOf({ settings, pages }: StoredLesson, { steps }: StoredRetake): Score {
  const questions = pages.filter(isQuestion);
  const counted = questions.flatMap((page) => {
    const step = steps.findLast(({ pageid }) => pageid === page.id);
    return step ? [{ page, step }] : [];
  });
  const earned = sum(counted.map(({ step }) => pointsOf(settings, step)));
  // Too few answers are still divided by `minquestions`: one right answer of a wanted three gives
  // 33.33.
  const total = settings.customscoring
    ? sum(counted.map(({ page }) => highestOf(page)))
    : Math.max(counted.length, settings.minquestions);
  // Negative points end at 0, and a total of 0 gives 0 instead of a division by zero.
  const grade = total ? Math.max(0, Math.round((earned / total) * 10_000) / 100) : 0;
  return { earned, total, grade };
}

export function pointsOf({ customscoring }: Pick<LessonSettings, 'customscoring'>, { score = 0 }: StoredStep): number {
  return customscoring ? score : Number(score > 0);
}

export function highestOf({ answers }: StoredPage): number {
  return Math.max(0, ...answers.map(({ score }) => score));
}

/**
 * All right ones and no others give the first right answer. Otherwise it is the first wrong one
 * chosen, or nothing when right ones are merely missing.
 */
function findChosen(answers: readonly StoredWay[], data: Given): StoredWay | undefined {
  const isChosen = ({ id }: StoredWay) => data[`answer[${id}]`] === '1';
  const isRight = ({ score }: StoredWay) => score > 0;
  const isAllRight = answers.every((answer) => isChosen(answer) === isRight(answer));
  return answers.find((answer) => (isAllRight ? isRight(answer) : isChosen(answer) && !isRight(answer)));
}

/**
 * `*` stands for any run of characters, even none, and case is ignored. `*frog*` splits into an
 * empty start, `frog` and an empty end: in "a frog" it is found at 2, so `place` is 6.
 */
function fitsText(pattern: string, typed: string): boolean {
  const [start, ...parts] = pattern.toLowerCase().split('*');
  const end = parts.pop();
  const text = typed.toLowerCase();
  if (end === undefined || !text.startsWith(start)) {
    return text === start;
  }
  const place = parts.reduce((from, part) => {
    const found = from < 0 ? from : text.indexOf(part, from);
    return found < 0 ? -1 : found + part.length;
  }, start.length);
  return place >= 0 && text.slice(place).endsWith(end);
}

function fitsNumber(answer: string, typed: string): boolean {
  const [from, to = from] = answer.split(':').map(Number);
  // `Number('')` would be 0, so an empty field becomes NaN, which fits no range. "4,5" becomes 4.5
  // and fits `4:5`.
  const value = typed ? Number(typed.replace(',', '.')) : NaN;
  return value >= from && value <= to;
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((total, value) => total + value, 0);
}

/** Where an answer leads in this retake. What chance draws stays drawn. */
export function jumpOf({ jumpto }: StoredWay, { userid, retake }: Pick<StoredRetake, 'userid' | 'retake'>): number {
  // With two pages, user 5 gets index 6 % 2 = 0 in retake 1, and index 1 in retake 2.
  return typeof jumpto === 'number' ? jumpto : jumpto[(userid + retake) % jumpto.length];
}
