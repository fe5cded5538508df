import { html, raw } from 'hono/html';
import type { Drawing } from './question-type';
import { classOf } from './short-answer';

/** In a text with gaps, "[[…]]" stands for each. What is between the brackets says what belongs there. */
const GAP = /\[\[(?<content>.+?)\]\]/g;

export function findGaps(text: string): string[] {
  return [...text.matchAll(GAP)].map(({ groups }) => groups!['content']);
}

/** The text with markup in place of its gaps, which count from 0. */
export function fillGaps(text: string, draw: (content: string, index: number) => unknown): string {
  let index = 0;
  return text.replace(GAP, (_gap, content: string) => String(draw(content, index++)));
}

/** What the fields of a part of the answer have in common. */
export function describeField(
  { slot, readOnly, isMarked, nameOf }: Drawing<unknown>,
  part: string,
  isRight: boolean,
): { name: string; value: string; correctClass: string; disabled: unknown } {
  const value = slot.answers[part] ?? '';
  return {
    name: nameOf(part),
    value,
    correctClass: isMarked && value ? classOf(isRight) : '',
    disabled: readOnly ? raw('disabled') : '',
  };
}

/** A list from which the learner fills a gap. */
export function drawSelect(
  { name, value, correctClass, disabled }: ReturnType<typeof describeField>,
  choices: readonly string[],
): unknown {
  const options = choices.map(
    (choice) => html`<option value="${choice}" ${choice === value ? raw('selected') : ''}>${choice}</option>`,
  );
  return html`<select name="${name}" class="${correctClass}" ${disabled}>
    <option value=""></option>
    ${options}
  </select>`;
}
