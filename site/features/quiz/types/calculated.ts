/*
 * Handles questions whose answer is a number, with or without a unit. `mark` reads the number and
 * compares it and the unit with the plan, and `draw` calls it first, so that the input field and
 * the error message agree with the marking. `readNumber` is also used by the type for estimates.
 */
import type { AnyQuestionPlan, Drawing, QuestionType } from './question-type';
import { drawInput } from './short-answer';

export interface CalculatedPlan extends AnyQuestionPlan {
  type: 'calculated';
  right: number;
  /**
   * The greatest distance from `right` that still counts, bounds included. 0 when missing, so the
   * number must match exactly.
   */
  tolerance?: number;
  /** The first one is right. */
  units?: readonly string[];
  unitsAs?: 'options' | 'select';
}

export const calculated: QuestionType<CalculatedPlan> = {
  draw(drawing) {
    const { plan, slot } = drawing;
    const marking = calculated.mark(plan, slot.answers);
    return {
      input: drawInput(drawing, marking),
      validationError:
        marking.state === 'incomplete' ? 'Please enter a number, and its unit if one is asked for.' : undefined,
      ...drawUnits(drawing),
    };
  },

  mark({ right, tolerance = 0, units }, answers) {
    const given = readNumber(answers['answer']);
    // A number without its unit is not whole: "9" is `incomplete` where metres are asked for, and
    // so is "abc".
    const isWhole = given !== undefined && (!units || Boolean(answers['unit']));
    const isRight = isWhole && Math.abs(given - right) <= tolerance && (!units || answers['unit'] === units[0]);
    const isBegun = Boolean(answers['answer']?.trim() || answers['unit']);
    return { state: isWhole ? 'complete' : isBegun ? 'incomplete' : 'none', part: isRight ? 1 : 0 };
  },

  describeRight: ({ right, units: [unit] = [] }) => (unit ? `${right} ${unit}` : String(right)),
};

/** With a comma or a point. Nothing for what is no number. */
export function readNumber(given = ''): number | undefined {
  // "1,5" gives 1.5. The empty string needs its own check below, since `Number('')` is 0.
  const value = Number(given.trim().replace(',', '.'));
  return given.trim() === '' || Number.isNaN(value) ? undefined : value;
}

function drawUnits({ plan, slot, readOnly, nameOf }: Drawing<CalculatedPlan>): object {
  const { units = [], unitsAs } = plan;
  // Sorted, so that the first place does not give the right unit away. `toSorted` copies, which
  // leaves `units[0]` intact for `mark`.
  const names = units.toSorted();
  const unit = slot.answers['unit'] ?? '';
  const name = nameOf('unit');
  if (!names.length) {
    return {};
  }
  return unitsAs === 'select'
    ? {
        select: {
          id: name,
          name,
          selected: unit,
          disabled: readOnly,
          accessibilityLabel: 'Unit',
          options: [{ value: '', label: 'Unit' }, ...names.map((value) => ({ value, label: value }))],
        },
        selectFirst: false,
      }
    : {
        options: names.map((value) => ({ text: value, value, disabled: readOnly })),
        optionsName: name,
        unit,
        optionsFirst: false,
      };
}
