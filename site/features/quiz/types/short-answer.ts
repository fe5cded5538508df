/*
 * Marks an answer of one line against a list of right ones, and prepares its field. Drawing marks
 * the stored answer first and hands the result to drawInput, so the class of the field follows the
 * same rule as the points.
 */
import type { QuestionInput } from '@contract/questions';
import type { AnyQuestionPlan, Drawing, Marking, QuestionType } from './question-type';

export interface ShortAnswerPlan extends AnyQuestionPlan {
  type: 'shortanswer';
  /** In small letters. */
  right: readonly string[];
}

export const shortanswer: QuestionType<ShortAnswerPlan> = {
  draw: (drawing) => ({ input: drawInput(drawing, shortanswer.mark(drawing.plan, drawing.slot.answers)) }),

  mark({ right }, answers) {
    const given = answers['answer'] ?? '';
    return { state: given.trim() ? 'complete' : 'none', part: isOneOf(right, given) ? 1 : 0 };
  },

  describeRight: ({ right: [first] }) => first,
};

/** Neither capitals nor spaces around it matter. */
export function isOneOf(right: readonly string[], given: string): boolean {
  // Just the given answer is changed here. An entry of the list with a capital, or a space at its
  // ends, would never match.
  return right.includes(given.trim().toLowerCase());
}

/** The field for an answer of one line. */
export function drawInput({ slot, readOnly, isMarked, nameOf }: Drawing<unknown>, { part }: Marking): QuestionInput {
  const value = slot.answers['answer'] ?? '';
  // Less than the full part counts as incorrect, and an empty field gets no class.
  const correctClass = isMarked && value ? classOf(part === 1) : '';
  return { name: nameOf('answer'), value, readOnly, correctClass };
}

export function classOf(isRight: boolean): string {
  return `core-question-answer-${isRight ? 'correct' : 'incorrect'}`;
}
