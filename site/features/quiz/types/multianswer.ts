/*
 * Draws a text with gaps to fill in, and marks what was filled in. The name of a gap in the text
 * leads both to its entry in the plan and to the learner's answer. Drawing and marking ask the
 * same isRight, so the look of a field and its points cannot disagree.
 */
import { html, raw } from 'hono/html';
import { readNumber } from './calculated';
import { describeField, drawSelect, fillGaps, findGaps } from './gaps';
import { type AnyQuestionPlan, type QuestionType, markParts } from './question-type';
import { isOneOf } from './short-answer';

/** Words are typed in small letters here, numbers as they are. The first one of the choices is right. */
type Gap = { words: readonly string[] } | { number: number } | { choices: readonly string[]; areAllShown?: boolean };

export interface MultiAnswerPlan extends AnyQuestionPlan {
  type: 'multianswer';
  /** By the names that stand for them in the text. */
  gaps: Readonly<Record<string, Gap>>;
}

export const multianswer: QuestionType<MultiAnswerPlan> = {
  draw: (drawing) => ({
    text: fillGaps(drawing.plan.text, (part) => {
      const gap = drawing.plan.gaps[part];
      const field = describeField(drawing, part, isRight(gap, drawing.slot.answers[part] ?? ''));
      if ('choices' in gap) {
        return (gap.areAllShown ? drawRadios : drawSelect)(field, gap.choices.toSorted());
      }
      const { name, value, correctClass, disabled } = field;
      return html`<input type="text" name="${name}" value="${value}" size="8" class="${correctClass}" ${disabled} />`;
    }),
  }),

  mark({ text, gaps }, answers) {
    // The values below follow the order of the gaps in the text, so the index of a value leads
    // back to the name of its gap.
    const parts = findGaps(text);
    return markParts(
      parts.map((part) => answers[part] ?? ''),
      (value, index) => isRight(gaps[parts[index]], value),
    );
  },

  describeRight: ({ text, gaps }) =>
    findGaps(text)
      .map((part) => findRight(gaps[part]))
      .join('; '),
};

function isRight(gap: Gap, value: string): boolean {
  if ('choices' in gap) {
    // The order of the choices in the plan carries the solution. Drawing therefore sorts a copy
    // with toSorted; sorting in place would change which one is right.
    return value === gap.choices[0];
  }
  return 'words' in gap ? isOneOf(gap.words, value) : readNumber(value) === gap.number;
}

function findRight(gap: Gap): string {
  // The [0] belongs to the lists in brackets alone: the number 12 becomes "12", not "1".
  return 'number' in gap ? String(gap.number) : ('words' in gap ? gap.words : gap.choices)[0];
}

function drawRadios(
  { name, value, correctClass, disabled }: ReturnType<typeof describeField>,
  choices: readonly string[],
): unknown {
  return choices
    .map((choice) => {
      const isChosen = choice === value;
      const checked = isChosen ? raw('checked') : '';
      return html`<label class="${isChosen ? correctClass : ''}"
        ><input type="radio" name="${name}" value="${choice}" ${checked} ${disabled} /> ${choice}</label
      > `;
    })
    .join('');
}
