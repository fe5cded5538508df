import type { LessonAnswer, LessonOfflineData, LessonOfflinePage, LessonPageType } from '@contract/lesson';
import type { AddonModLessonPageAttempt, AddonModLessonPageValues } from './lesson.records';

export const LESSON_EOL = -1;

type Attempt = Pick<AddonModLessonPageAttempt, 'pageid' | 'type' | 'correct' | 'score'>;

/** What an answer comes to. */
export interface LessonStep {
  /** Why it does not count. */
  readonly ignored?: 'unanswered' | 'full';
  readonly type: LessonPageType;
  /** The answer that it fits. */
  readonly answer?: LessonAnswer;
  readonly correct: boolean;
  readonly score: number;
  /** Where the learner goes; the same page, as long as they may try again. */
  readonly newpageid: number;
  /** How many answers to this question are left, where that is limited. */
  readonly left?: number;
}

export interface LessonScore {
  readonly earned: number;
  readonly total: number;
  readonly answered: number;
  /** Essays that a teacher has to read. */
  readonly essays: number;
  /** Percentage. */
  readonly grade: number;
}

export function findPage({ pages }: LessonOfflineData, pageId: number): LessonOfflinePage | undefined {
  return pages.find(({ page }) => page.id === pageId);
}

/** Goes the way that the site would go. */
export function takeStep(
  { maxattempts }: LessonOfflineData,
  earlier: readonly Attempt[],
  offlinePage: LessonOfflinePage,
  data: AddonModLessonPageValues,
): LessonStep {
  const { page, nextpageid } = offlinePage;
  const answer = findAnswer(offlinePage, data);
  const jump = answer?.jumpto || page.id;
  const nothing = { type: page.qtype, correct: false, score: 0 };
  if (page.qtype === 'content') {
    return { ...nothing, answer, newpageid: jump };
  }
  if (!isAnswered(offlinePage, data)) {
    return { ...nothing, ignored: 'unanswered', newpageid: page.id };
  }
  const given = earlier.filter(({ pageid }) => pageid === page.id).length;
  if (maxattempts && given >= maxattempts) {
    return { ...nothing, ignored: 'full', newpageid: nextpageid };
  }
  const left = maxattempts ? maxattempts - given - 1 : undefined;
  const score = page.qtype === 'essay' ? 0 : (answer?.score ?? 0);
  const newpageid = jump === page.id && left === 0 ? nextpageid : jump;
  return { ...nothing, answer, correct: score > 0, score, left, newpageid };
}

/** The last answer to each question counts, of as many as are allowed. */
export function countScore(data: LessonOfflineData, attempts: readonly Attempt[]): LessonScore {
  const counted = data.pages.flatMap(({ page }) => {
    const given = attempts.filter(({ pageid }) => pageid === page.id).slice(0, data.maxattempts || undefined);
    return given.findLast(({ type }) => type && type !== 'content') ?? [];
  });
  const highest = counted.map(({ pageid }) =>
    Math.max(0, ...(findPage(data, pageid)?.answers ?? []).map(({ score }) => score)),
  );
  const { customscoring, minquestions } = data;
  const earned = sum(counted.map(({ correct, score }) => (customscoring ? score : Number(correct))));
  const total = customscoring ? sum(highest) : Math.max(counted.length, minquestions);
  return {
    earned,
    total,
    answered: counted.length,
    essays: counted.filter(({ type }) => type === 'essay').length,
    grade: total ? Math.max(0, Math.round((earned / total) * 10_000) / 100) : 0,
  };
}

/** The part of the lesson that was seen, as a percentage. */
export function countProgress(
  { pages, seenpages }: LessonOfflineData,
  attempts: readonly Pick<Attempt, 'pageid'>[],
): number {
  const seen = new Set([...seenpages, ...attempts.map(({ pageid }) => pageid)]);
  return Math.round((pages.filter(({ page }) => seen.has(page.id)).length / pages.length) * 100);
}

function findAnswer({ page, answers }: LessonOfflinePage, data: AddonModLessonPageValues): LessonAnswer | undefined {
  const typed = (data['answer'] ?? '').trim();
  switch (page.qtype) {
    case 'shortanswer':
      return answers.find(({ answer }) => fitsText(answer, typed));
    case 'numerical':
      return answers.find(({ answer }) => isWithin(answer, typed));
    case 'essay':
      return answers[0];
    case 'matching':
      return answers.slice(2).every(({ id, response }) => data[`response[${id}]`] === response)
        ? answers[0]
        : answers[1];
    default:
      return 'answerid' in data
        ? answers.find(({ id }) => String(id) === data['answerid'])
        : findAmongSeveral(answers, data);
  }
}

function findAmongSeveral(answers: readonly LessonAnswer[], data: AddonModLessonPageValues): LessonAnswer | undefined {
  const chosen = answers.filter(({ id }) => data[`answer[${id}]`]);
  const right = answers.filter(({ score }) => score > 0);
  const wrong = chosen.find((answer) => !right.includes(answer));
  return wrong ?? (chosen.length === right.length ? right[0] : undefined);
}

/**
 * Asks the form, since a teacher may have changed the answers after they came here. A row that was left out leaves all of them
 * unanswered.
 */
function isAnswered({ page }: LessonOfflinePage, data: AddonModLessonPageValues): boolean {
  const given = Object.entries(data).filter(([name]) => /^(answer|response)/.test(name));
  // Only essays are HTML.
  const read = (value: string) => (page.qtype === 'essay' ? value.replace(/<[^<>]*>|&nbsp;/g, '') : value);
  const isFilled = ([, value]: readonly [string, string]) => read(value).trim() !== '';
  return page.qtype === 'matching' ? given.length > 0 && given.every(isFilled) : given.some(isFilled);
}

/** "*" stands for any letters. The parts between are looked for once each: to try all places could take for ever. */
function fitsText(answer: string, typed: string): boolean {
  const [start, ...parts] = fold(answer).split('*');
  const end = parts.pop();
  const text = fold(typed);
  if (end === undefined || !text.startsWith(start)) {
    return text === start;
  }
  let place = start.length;
  for (const part of parts) {
    const found = text.indexOf(part, place);
    if (found < 0) {
      return false;
    }
    place = found + part.length;
  }
  return text.slice(place).endsWith(end);
}

/** Letter by letter, since some of them would change with their neighbours or become two. */
function fold(text: string): string {
  return Array.from(text, (letter) =>
    letter.toUpperCase().length > letter.length ? letter : letter.toUpperCase(),
  ).join('');
}

function isWithin(answer: string, typed: string): boolean {
  const [from, to = from] = answer.split(':').map(Number);
  const value = typed ? Number(typed.replace(',', '.')) : NaN;
  return value >= from && value <= to;
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((total, value) => total + value, 0);
}
