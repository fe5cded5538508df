import type {
  CalculatedPlan,
  EssayPlan,
  MatchPlan,
  MultichoicePlan,
  QuestionPlan,
  ShortAnswerPlan,
  StoredSlot,
} from './records';

type Answers = Readonly<Record<string, string>>;
export type AnswerState = 'none' | 'incomplete' | 'complete';

/** How sure the learner was, by the value that is sent: what a right and a wrong answer are worth. */
export const CERTAINTIES: Readonly<Record<string, { text: string; right: number; wrong: number }>> = {
  1: { text: 'Not very sure', right: 1 / 3, wrong: 0 },
  2: { text: 'Rather sure', right: 2 / 3, wrong: -1 / 3 },
  3: { text: 'Very sure', right: 1, wrong: -1 },
};

const MARKERS: {
  readonly [Type in QuestionPlan['type']]: (
    plan: Extract<QuestionPlan, { type: Type }>,
    answers: Answers,
  ) => { readonly state: AnswerState; readonly part?: number };
} = {
  multichoice: markChoice,
  shortanswer: markShortAnswer,
  calculated: markNumber,
  match: markPairs,
  essay: noteEssay,
  description: () => ({ state: 'none' }),
  sketch: () => ({ state: 'none' }),
};

/** Whether there is an answer, and which part of the points it is worth; no part when a teacher has to read it. */
export function mark(plan: QuestionPlan, { answers }: StoredSlot): { state: AnswerState; part?: number } {
  return (MARKERS[plan.type] as (plan: QuestionPlan, answers: Answers) => { state: AnswerState; part?: number })(
    plan,
    answers,
  );
}

export function maxMark({ type, mark: own = 1 }: QuestionPlan): number {
  return type === 'description' || type === 'sketch' ? 0 : own;
}

/** The points of the question; nothing until a teacher has read an answer in words. */
export function pointsOf(plan: QuestionPlan, slot: StoredSlot, behaviour: string): number | undefined {
  if (slot.given !== undefined) {
    return slot.given;
  }
  const { state, part } = mark(plan, slot);
  if (state === 'none') {
    return 0;
  }
  if (part === undefined || behaviour !== 'deferredcbm') {
    return part && part * maxMark(plan);
  }
  const { right, wrong } = CERTAINTIES[slot.answers['certainty']] ?? CERTAINTIES[1];
  return (part === 1 ? right : wrong) * maxMark(plan);
}

function markChoice({ multi, options }: MultichoicePlan, answers: Answers): { state: AnswerState; part: number } {
  if (!multi) {
    const chosen = options[Number(answers['answer'] || -1)];
    return { state: chosen ? 'complete' : 'none', part: chosen?.isRight ? 1 : 0 };
  }
  const chosen = options.filter((_, index) => answers[`option${index}`] === '1');
  const right = options.filter(({ isRight }) => isRight);
  const hits = chosen.filter(({ isRight }) => isRight).length / right.length;
  const misses = chosen.filter(({ isRight }) => !isRight).length / (options.length - right.length || 1);
  return { state: chosen.length ? 'complete' : 'none', part: Math.max(0, hits - misses) };
}

function markShortAnswer({ right }: ShortAnswerPlan, answers: Answers): { state: AnswerState; part: number } {
  const given = (answers['answer'] ?? '').trim().toLowerCase();
  return { state: given ? 'complete' : 'none', part: right.includes(given) ? 1 : 0 };
}

function markNumber(
  { right, tolerance = 0, units }: CalculatedPlan,
  answers: Answers,
): { state: AnswerState; part: number } {
  const given = (answers['answer'] ?? '').trim().replace(',', '.');
  const isWhole = given !== '' && !Number.isNaN(Number(given)) && (!units || Boolean(answers['unit']));
  const isRight = Math.abs(Number(given) - right) <= tolerance && (!units || answers['unit'] === units[0]);
  return {
    state: isWhole ? 'complete' : given || answers['unit'] ? 'incomplete' : 'none',
    part: isWhole && isRight ? 1 : 0,
  };
}

function markPairs({ pairs }: MatchPlan, answers: Answers): { state: AnswerState; part: number } {
  const given = pairs.map((_, index) => answers[`row${index}`] ?? '');
  const chosen = given.filter((value) => value).length;
  return {
    state: chosen === pairs.length ? 'complete' : chosen ? 'incomplete' : 'none',
    part: pairs.filter(([, right], index) => given[index] === right).length / pairs.length,
  };
}

function noteEssay(_plan: EssayPlan, answers: Answers): { state: AnswerState } {
  const words = (answers['answer'] ?? '').replace(/<[^>]*>|&nbsp;/g, '').trim();
  return { state: words ? 'complete' : 'none' };
}
