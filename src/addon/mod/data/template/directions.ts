import { LETTERS } from '@core/lang/locales';
import type { AddonModDataPlace } from './places';

type Places = readonly (readonly [place: AddonModDataPlace, node: ChildNode])[];

/** Each of them runs in the direction of its own words. */
const LINES = '[dir="auto"], dd, dt, td, th';
/** What stands on a side of its own: the whole text, and the largest parts of each entry. */
const SIDE = 'addon-data-side';

/**
 * Browsers find no direction in a line whose words are those of components within it. So this gives each line that of the
 * words that will stand there, and all of an entry one side.
 */
export function setDirections(text: HTMLElement, places: Places, getWords: (place: AddonModDataPlace) => string): void {
  places.forEach(([place, node]) => (node.textContent = getWords(place)));
  const lines = [text, ...text.querySelectorAll<HTMLElement>(LINES)];
  lines.forEach((line) => setDirection(line, line.textContent));
  text.classList.add(SIDE);
  for (const parts of findEntries(text, places).values()) {
    const words = parts.map((part) => part.textContent).join(' ');
    for (const part of parts) {
      part.classList.add(SIDE);
      setDirection(part, words);
    }
  }
  places.forEach(([, node]) => (node.textContent = ''));
}

/** Without a letter it goes by what is around it. */
function setDirection(element: HTMLElement, words: string): void {
  const [letter] = /\p{L}/u.exec(words) ?? [];
  element.removeAttribute('dir');
  if (letter) {
    element.dir = LETTERS.rtl.test(letter) ? 'rtl' : 'ltr';
  }
}

/** The largest parts of the text that hold places of one entry only, by its id. Rows go by their table. */
function findEntries(text: HTMLElement, places: Places): ReadonlyMap<number, readonly HTMLElement[]> {
  const owners = new Map<HTMLElement, number | undefined>();
  for (const [{ entryId }, node] of places) {
    for (let part = node.parentElement!; part !== text.parentElement; part = part.parentElement!) {
      owners.set(part, owners.has(part) && owners.get(part) !== entryId ? undefined : entryId);
    }
  }
  const entries = new Map<number, HTMLElement[]>();
  for (const [part, entryId] of owners) {
    const isLargest = part === text || owners.get(part.parentElement!) === undefined;
    const isRow = part !== text && part.parentElement!.closest('table');
    if (entryId !== undefined && isLargest && !isRow) {
      entries.set(entryId, [...(entries.get(entryId) ?? []), part]);
    }
  }
  return entries;
}
