import { describeField, drawSelect, fillGaps, findGaps } from './gaps';
import { type AnyQuestionPlan, type QuestionType, markParts } from './question-type';

/** The words that belong into the gaps stand there. */
export interface GapSelectPlan extends AnyQuestionPlan {
  type: 'gapselect';
  /** Each gap offers the group that its own word is in. */
  groups: readonly (readonly string[])[];
}

export const gapselect: QuestionType<GapSelectPlan> = {
  draw: (drawing) => ({
    text: fillGaps(drawing.plan.text, (right, index) => {
      const part = `gap${index}`;
      const field = describeField(drawing, part, drawing.slot.answers[part] === right);
      return drawSelect(field, drawing.plan.groups.find((group) => group.includes(right))!.toSorted());
    }),
  }),

  mark({ text }, answers) {
    const right = findGaps(text);
    const given = right.map((_, index) => answers[`gap${index}`] ?? '');
    return markParts(given, (value, index) => value === right[index]);
  },

  describeRight: ({ text }) => findGaps(text).join('; '),
};
