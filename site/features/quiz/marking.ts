import { type QuestionPlan, findQuestionType } from './types';
import type { Marking, StoredSlot } from './types/question-type';

/** How sure the learner was, by the value that is sent: what a right and a wrong answer are worth. */
export const CERTAINTIES: Readonly<Record<string, { text: string; right: number; wrong: number }>> = {
  1: { text: 'Not very sure', right: 1 / 3, wrong: 0 },
  2: { text: 'Rather sure', right: 2 / 3, wrong: -1 / 3 },
  3: { text: 'Very sure', right: 1, wrong: -1 },
};

export function mark(plan: QuestionPlan, { answers }: StoredSlot): Marking {
  return findQuestionType(plan).mark(plan, answers);
}

/** What is said to a wrong answer after which the learner may try again. */
export function findTip(plan: QuestionPlan, slot: StoredSlot): string | undefined {
  const { isChecked, checks = 0 } = slot;
  return isChecked && mark(plan, slot).part !== 1 ? plan.tips?.[checks - 1] : undefined;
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
