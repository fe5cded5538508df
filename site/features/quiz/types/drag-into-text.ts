/*
 * Turns numbered gaps in a text into places to drop items on. Drawing and marking both walk the
 * gaps in text order, so the answer `place0` belongs to the first gap in both.
 */
import { type DragItemPlan, drawItem, drawPlace, markPlaces } from './drag-markup';
import type { AnyQuestionPlan, QuestionType } from './question-type';

export interface DragIntoTextPlan extends AnyQuestionPlan {
  type: 'ddwtos';
  /** Each gap holds the number of its right item, from 1: "Frogs lay [[2]]". */
  text: string;
  items: readonly DragItemPlan[];
}

const GAP = /\[\[(\d+)\]\]/g;

export const ddwtos: QuestionType<DragIntoTextPlan> = {
  draw(drawing) {
    const { text, items } = drawing.plan;
    // Counts the places from 0, whereas the number inside a gap names an item from 1: "[[2]]" as
    // the first gap is `place0` and wants `items[1]`.
    let index = 0;
    return {
      text: text.replace(GAP, (_, right) => drawPlace(drawing, index++, Number(right))),
      answers: items.map(drawItem).join(' '),
    };
  },

  mark({ text }, answers) {
    const right = [...text.matchAll(GAP)].map(([, item]) => Number(item));
    return markPlaces(right, answers);
  },

  describeRight: ({ text, items }) =>
    [...text.matchAll(GAP)].map(([, right]) => items[Number(right) - 1].label).join('; '),
};
