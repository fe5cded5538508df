import { type PicturePlan, drawElement, drawPicture } from './drag-markup';
import { type AnyQuestionPlan, type QuestionType, toNumber } from './question-type';

interface MarkerPlan {
  /** Markup. */
  label: string;
  /** How many times it can be used: once when missing, 0 for any number. */
  copies?: number;
  /** The circles, in pixels of the picture, each of which wants this marker once. */
  spots: readonly (readonly [x: number, y: number, radius: number])[];
}

export interface DragMarkersPlan extends AnyQuestionPlan {
  type: 'ddmarker';
  picture: PicturePlan;
  markers: readonly MarkerPlan[];
}

export const ddmarker: QuestionType<DragMarkersPlan> = {
  draw({ plan, slot, isMarked, nameOf }) {
    const markers = plan.markers.map((marker, index) => {
      const value = slot.answers[`marker${index}`] ?? '';
      const { hits, misses } = compare(marker, value);
      return drawElement('drag', marker.label, {
        name: nameOf(`marker${index}`),
        value,
        group: 1,
        copies: marker.copies ?? 1,
        correct: isMarked && value ? toNumber(hits === marker.spots.length && !misses) : undefined,
      });
    });
    return { ddArea: [drawPicture(plan.picture), ...markers].join('') };
  },

  /** A marker in a wrong spot takes away what a right one gives. */
  mark({ markers }, answers) {
    const values = markers.map((_, index) => answers[`marker${index}`] ?? '');
    const results = markers.map((marker, index) => compare(marker, values[index]));
    const spots = markers.reduce((sum, marker) => sum + marker.spots.length, 0);
    const points = results.reduce((sum, { hits, misses }) => sum + hits - misses, 0);
    return { state: values.some(Boolean) ? 'complete' : 'none', part: Math.max(0, points / spots) };
  },
};

/** How many spots have their marker, and how many markers stand elsewhere. The answer reads "x,y;x,y". */
function compare({ spots }: MarkerPlan, value: string): { hits: number; misses: number } {
  const points = value ? value.split(';').map((point) => point.split(',').map(Number)) : [];
  const hits = spots.filter(([x, y, radius]) =>
    points.some(([left, top]) => Math.hypot(left - x, top - y) <= radius),
  ).length;
  return { hits, misses: points.length - hits };
}
