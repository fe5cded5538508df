/*
 * Asks for the right partner of each text from one shared list, and marks the picks one by one.
 * Drawing and marking both use the keys row0, row1 and so on, by position in the pairs, so
 * reordering the pairs of a plan would move stored answers to other texts.
 */
import { type AnyQuestionPlan, type QuestionType, markParts, toNumber } from './question-type';

export interface MatchPlan extends AnyQuestionPlan {
  type: 'match';
  pairs: readonly (readonly [text: string, right: string])[];
}

export const match: QuestionType<MatchPlan> = {
  draw({ plan, slot, isMarked, nameOf }) {
    // Pairs may share an answer, which is then offered once, sorted and not in the order of the
    // pairs.
    const answers = [...new Set(plan.pairs.map(([, right]) => right))].toSorted();
    const options = [{ value: '', label: 'Choose…' }, ...answers.map((value) => ({ value, label: value }))];
    return {
      rows: plan.pairs.map(([text, right], index) => {
        const selected = slot.answers[`row${index}`] ?? '';
        return {
          id: nameOf(`row${index}`),
          text,
          name: nameOf(`row${index}`),
          options,
          selected,
          accessibilityLabel: `Answer ${index + 1}`,
          isCorrect: isMarked && selected ? toNumber(selected === right) : undefined,
        };
      }),
    };
  },

  mark({ pairs }, answers) {
    const given = pairs.map((_, index) => answers[`row${index}`] ?? '');
    return markParts(given, (value, index) => value === pairs[index][1]);
  },

  describeRight: ({ pairs }) => pairs.map(([text, right]) => `${text}: ${right}`).join('; '),
};
