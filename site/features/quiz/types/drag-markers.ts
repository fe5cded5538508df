import { type PicturePlan, drawElement, drawPicture } from './drag-markup';
import type { AnyQuestionPlan, QuestionType } from './question-type';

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

type Point = readonly [x: number, y: number];

export const ddmarker: QuestionType<DragMarkersPlan> = {
  draw({ plan, slot, isMarked, nameOf }) {
    const markers = plan.markers.map((marker, index) => {
      const value = slot.answers[`marker${index}`] ?? '';
      const draw = (more: object) =>
        drawElement('drag', marker.label, {
          name: nameOf(`marker${index}`),
          value,
          group: 1,
          copies: marker.copies ?? 1,
          ...more,
        });
      if (!isMarked || !value) {
        return draw({});
      }
      // Of one that stands in several places, some may be right and some wrong.
      return sortPoints(marker, value)
        .map((points, isWrong) => ({ value: points.join(';'), copies: points.length, correct: 1 - isWrong }))
        .filter(({ copies }) => copies)
        .map(draw)
        .join('');
    });
    return { ddArea: [drawPicture(plan.picture), ...markers].join('') };
  },

  /** A marker in a wrong spot takes away what a right one gives. */
  mark({ markers }, answers) {
    const values = markers.map((_, index) => answers[`marker${index}`] ?? '');
    const points = markers.map((marker, index) => {
      const [right, wrong] = sortPoints(marker, values[index]);
      return right.length - wrong.length;
    });
    const spots = markers.flatMap((marker) => marker.spots).length;
    const sum = points.reduce((total, own) => total + own, 0);
    return { state: values.some(Boolean) ? 'complete' : 'none', part: Math.max(0, sum / spots) };
  },
};

/** The answer reads "x,y;x,y". Each spot takes one marker. */
function sortPoints({ spots }: MarkerPlan, value: string): [right: Point[], wrong: Point[]] {
  const free = new Set(spots);
  const [right, wrong]: [Point[], Point[]] = [[], []];
  for (const text of value ? value.split(';') : []) {
    const [x, y] = text.split(',').map(Number);
    const spot = [...free].find(([left, top, radius]) => Math.hypot(left - x, top - y) <= radius);
    (spot ? right : wrong).push([x, y]);
    free.delete(spot!);
  }
  return [right, wrong];
}
