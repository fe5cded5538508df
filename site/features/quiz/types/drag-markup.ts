import { html } from 'hono/html';
import { type Answers, type Drawing, type Marking, markParts, toNumber } from './question-type';

/** An item that learners drag. Places take only items of their group. */
export interface DragItemPlan {
  /** Markup. */
  label: string;
  /** 1 when missing. */
  group?: number;
  /** How many times it can be used: once when missing, 0 for any number. */
  copies?: number;
}

export interface PicturePlan {
  /** A drawing; once the quiz is on the site, its address. */
  source: string;
  /** What it shows, for those who cannot see it. */
  about: string;
}

/** The place at `index`, whose right item has the number `right`, from 1. */
export function drawPlace(
  { plan, slot, isMarked, nameOf }: Drawing<{ items: readonly DragItemPlan[] }>,
  index: number,
  right: number,
  point: { x?: number; y?: number } = {},
): string {
  const value = slot.answers[`place${index}`] ?? '';
  return drawElement('drop', '', {
    name: nameOf(`place${index}`),
    value,
    group: plan.items[right - 1].group ?? 1,
    ...point,
    correct: isMarked && value ? toNumber(value === String(right)) : undefined,
  });
}

/** `right` has the number of the right item for each place. */
export function markPlaces(right: readonly number[], answers: Answers): Marking {
  const given = right.map((_, index) => answers[`place${index}`] ?? '');
  return markParts(given, (value, index) => value === String(right[index]));
}

export function drawItem({ label, group = 1, copies = 1 }: DragItemPlan, index: number): string {
  return drawElement('drag', label, { value: index + 1, group, copies });
}

export function drawPicture({ source, about }: PicturePlan): string {
  return String(html`<img src="${source}" alt="${about}" />`);
}

export function drawElement(
  kind: 'drag' | 'drop',
  content: string,
  data: Readonly<Record<string, number | string | undefined>>,
): string {
  const attributes = Object.entries(data)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => String(html` data-${name}="${value}"`));
  return `<span class="${kind}"${attributes.join('')}>${content}</span>`;
}
