import type { AnyQuestionPlan, QuestionType } from './question-type';
import { readNumber } from './calculated';
import { drawInput } from './short-answer';

/** A type that the school has built itself. A plug-in shows it in the app. */
export interface EstimatePlan extends AnyQuestionPlan {
  type: 'estimate';
  right: number;
  /** How far off an answer may be that still brings half of the points. */
  near: number;
  scale: { from: number; to: number; step: number; unit: string };
}

export const estimate: QuestionType<EstimatePlan> = {
  draw: (drawing) => ({
    input: drawInput(drawing, estimate.mark(drawing.plan, drawing.slot.answers)),
    scale: drawing.plan.scale,
  }),

  mark({ right, near }, answers) {
    const given = readNumber(answers['answer']);
    const distance = Math.abs((given ?? Infinity) - right);
    return { state: given === undefined ? 'none' : 'complete', part: distance ? Number(distance <= near) / 2 : 1 };
  },

  describeRight: ({ right, scale: { unit } }) => `${right} ${unit}`,
};
