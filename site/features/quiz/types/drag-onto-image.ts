/*
 * Lets learners drag items onto fixed places of a picture. The position of a place in the plan
 * names its answer, `place0` first, for drawing and marking alike, so places cannot be reordered
 * without moving stored answers.
 */
import { type DragItemPlan, type PicturePlan, drawItem, drawPicture, drawPlace, markPlaces } from './drag-markup';
import type { AnyQuestionPlan, QuestionType } from './question-type';

export interface DragOntoImagePlan extends AnyQuestionPlan {
  type: 'ddimageortext';
  picture: PicturePlan;
  items: readonly DragItemPlan[];
  /** The upper left corner, in pixels of the picture, and the number of the right item, from 1. */
  places: readonly (readonly [x: number, y: number, right: number])[];
}

export const ddimageortext: QuestionType<DragOntoImagePlan> = {
  draw(drawing) {
    const { picture, places, items } = drawing.plan;
    const zones = places.map(([x, y, right], index) => drawPlace(drawing, index, right, { x, y }));
    return { ddArea: [drawPicture(picture), ...zones, ...items.map(drawItem)].join('') };
  },

  mark({ places }, answers) {
    const right = places.map(([, , item]) => item);
    return markPlaces(right, answers);
  },

  // Lists the labels in the order of the places. Item numbers start at 1, hence the `- 1`.
  describeRight: ({ places, items }) => places.map(([, , right]) => items[right - 1].label).join('; '),
};
