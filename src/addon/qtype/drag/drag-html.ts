import type { QuizAnswers } from '@contract/quiz';
import type { CoreQuestionProgress } from '@core/question/question.records';
import { parseHtml } from '@core/services/parse-html';
import type { DragItem } from './drag-board';

/** In pixels of the picture in its own size. */
export interface PicturePoint {
  readonly x: number;
  readonly y: number;
}

/** A place for one item. */
export interface DropZone extends PicturePoint {
  /** Form name of what lies there. */
  readonly name: string;
  readonly value: string;
  readonly group: number;
  readonly isCorrect?: 0 | 1;
}

/** An item that is put on the picture itself. */
export interface DragMarker extends DragItem {
  readonly name: string;
  readonly isCorrect?: 0 | 1;
}

const WITH_ANSWER = '[data-name]';

export function findItems(html: string): DragItem[] {
  return findElements(html, '.drag').map(readItem);
}

export function findZones(html: string): DropZone[] {
  return findElements(html, '.drop').map(({ dataset }) => ({
    name: dataset['name'] ?? '',
    value: dataset['value'] ?? '',
    group: Number(dataset['group']) || 1,
    x: Number(dataset['x']),
    y: Number(dataset['y']),
    isCorrect: readMark(dataset),
  }));
}

/** A marker's value are its places. */
export function findMarkers(html: string): DragMarker[] {
  return findElements(html, '.drag').map((element) => ({
    ...readItem(element),
    name: element.dataset['name'] ?? '',
    isCorrect: readMark(element.dataset),
  }));
}

/** From "x,y;x,y". */
export function readPoints(value: string): PicturePoint[] {
  return value
    .split(';')
    .map((point) => point.split(',').map(Number))
    .filter((point) => point.length === 2 && point.every(Number.isFinite))
    .map(([x, y]) => ({ x, y }));
}

export function writePoints(points: readonly PicturePoint[]): string {
  return points.map(({ x, y }) => `${x},${y}`).join(';');
}

/** The markup as if the site had sent it with these answers. */
export function fillIn(html: string, answers: QuizAnswers): string {
  const body = parseHtml(html);
  for (const { dataset } of body.querySelectorAll<HTMLElement>(WITH_ANSWER)) {
    dataset['value'] = answers[dataset['name']!] ?? '';
  }
  return body.innerHTML;
}

/** The items that lie in the places: markup. */
export function describeZones(zones: string, items: string, answers: QuizAnswers): string {
  const all = findItems(items);
  return findZones(zones)
    .flatMap(({ name, group }) => all.find((item) => item.value === answers[name] && item.group === group)?.label ?? [])
    .join(', ');
}

/** How many of the places are filled. */
export function getZoneProgress(html: string, answers: QuizAnswers): CoreQuestionProgress {
  const values = findElements(html, WITH_ANSWER).map(({ dataset }) => answers[dataset['name']!]);
  return values.every(Boolean) ? 'complete' : values.some(Boolean) ? 'incomplete' : 'todo';
}

function readItem({ dataset, innerHTML }: HTMLElement): DragItem {
  return {
    value: dataset['value'] ?? '',
    group: Number(dataset['group']) || 1,
    // 0 stands for any number.
    copies: Number(dataset['copies'] ?? 1) || Infinity,
    label: innerHTML,
  };
}

function readMark({ correct }: DOMStringMap): 0 | 1 | undefined {
  return correct === '1' ? 1 : correct === '0' ? 0 : undefined;
}

function findElements(html: string, selector: string): HTMLElement[] {
  return [...parseHtml(html).querySelectorAll<HTMLElement>(selector)];
}
