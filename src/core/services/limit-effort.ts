import { countDashes } from './dashes';

/** What browsers draw anew for each element that refers to it. */
const STAMPS = ':is(clipPath, marker, mask, pattern)';
const REFERENCE = /url\(\s*["']?#/i;
/** The elements of all stamps, times the letters of the drawings that may refer to them: a second's work. */
const MOST_STAMPED = 2_000_000;

const DASHES = 'stroke-dasharray';
const DASHED = `:is([${DASHES}], [style*="${DASHES}"])`;
/** A second's work. */
const MOST_DASHES = 200_000;

const ROWS = ':scope > :is(tr, mtr), :scope > :is(thead, tbody, tfoot) > tr';
const SPANS = ['colspan', 'columnspan', 'rowspan', 'span'];
/** In browsers, too. */
const WIDEST_SPAN = 1000;
/** Places in the tables of a text that no cell of its own fills. */
const MOST_SPANNED = 200_000;

/** Browsers build a player for each, and count all quotation marks anew for each. */
const HEAVY = 'audio, details, q, video';
/** No text that people wrote holds so many of them. */
const MOST_HEAVY = 500;

/** Each is looked for on this device, and on its server. */
const MOST_PICTURES = 2000;

const WITH_FONTS = '[face], [font-family], [style*="font-family"]';
/** Browsers look through the fonts of the device for each name. */
const MOST_FONTS = 100;

/** Takes away what a few words of markup make so large that the browser would be busy for minutes or run out of memory. */
export function limitEffort(text: DocumentFragment): void {
  if (text.querySelector(STAMPS)) {
    limitStamps(text);
  }
  if (text.querySelector(DASHED)) {
    limitDashes(text);
  }
  if (text.querySelector(SPANS.map((name) => `[${name}]`).join())) {
    limitSpans(text);
  }
  limitFonts([...text.querySelectorAll<HTMLElement>(WITH_FONTS)]);
  const heavy = [...text.querySelectorAll(HEAVY)];
  heavy.slice(MOST_HEAVY).forEach((element) => element.replaceWith(element.textContent));
  const pictures = [...text.querySelectorAll('img')];
  pictures.slice(MOST_PICTURES).forEach((picture) => picture.replaceWith(picture.alt));
}

function limitFonts(elements: readonly HTMLElement[]): void {
  const lists = elements.flatMap((element) => [
    element.getAttribute('face') ?? '',
    element.getAttribute('font-family') ?? '',
    element.style.fontFamily,
  ]);
  if (new Set(lists.flatMap((names) => names.split(','))).size > MOST_FONTS) {
    elements.forEach((element) => {
      element.removeAttribute('face');
      element.removeAttribute('font-family');
      element.style.removeProperty('font-family');
    });
  }
}

/** None refers to others: ten in each of ten make billions. Nor can it do so by a name that means another text's. */
function limitStamps(text: DocumentFragment): void {
  for (const stamp of text.querySelectorAll(STAMPS)) {
    // It takes on the colours of what lies around it.
    if (listParents(stamp).some(hasReference) || [...stamp.querySelectorAll('*')].some(hasReference)) {
      stamp.remove();
    }
  }
  const drawings = [...text.querySelectorAll('svg:not(svg svg)')];
  const letters = drawings.reduce((sum, { outerHTML }) => sum + outerHTML.length, 0);
  if (text.querySelectorAll(`${STAMPS} *`).length * letters > MOST_STAMPED) {
    text.querySelectorAll(STAMPS).forEach((stamp) => stamp.remove());
  }
}

/** Lines that would be cut too finely stay whole. */
function limitDashes(text: DocumentFragment): void {
  const dashed = [...text.querySelectorAll<SVGElement>(DASHED)];
  const readDashes = ({ style, attributes }: SVGElement) =>
    style.getPropertyValue(DASHES) || attributes.getNamedItem(DASHES)!.value;
  let dashes = 0;
  const isTooFine = (shape: Element) => {
    // To measure it takes a while, too.
    dashes += 100 + countDashes(shape, readDashes(shape.closest<SVGElement>(DASHED)!));
    return dashes > MOST_DASHES;
  };
  if ([...text.querySelectorAll(`${DASHED}, ${DASHED} *`)].some(isTooFine)) {
    dashed.forEach((element) => {
      element.removeAttribute(DASHES);
      element.style.removeProperty(DASHES);
    });
  }
}

/** The element itself stands first. */
export function listParents(element: Element): Element[] {
  return element.parentElement ? [element, ...listParents(element.parentElement)] : [element];
}

function hasReference({ attributes }: Element): boolean {
  return Array.from(attributes).some(({ value }) => REFERENCE.test(value));
}

function limitSpans(text: DocumentFragment): void {
  let spanned = 0;
  for (const table of text.querySelectorAll('table, mtable')) {
    spanned += countSpanned(table);
    if (spanned > MOST_SPANNED) {
      table.querySelectorAll('*').forEach((part) => SPANS.forEach((name) => part.removeAttribute(name)));
    }
  }
}

/** The places of the table's grid without those that its cells would fill by themselves. */
function countSpanned(table: Element): number {
  const rows = [...table.querySelectorAll(ROWS)];
  /** By how many columns cells reach down into each row, compared with the row before it. */
  const reach = Array<number>(rows.length + 1).fill(0);
  let columns = 0;
  table.querySelectorAll(':scope > col, :scope > colgroup, :scope > colgroup > col').forEach((column) => {
    columns += readSpan(column, 'span');
  });
  let reaching = 0;
  let cells = 0;
  rows.forEach((row, index) => {
    reaching += reach[index];
    let width = reaching;
    for (const cell of row.children) {
      const span = Math.min(readSpan(cell, cell.localName === 'mtd' ? 'columnspan' : 'colspan'), WIDEST_SPAN);
      width += span;
      reach[index + 1] += span;
      reach[Math.min(index + readSpan(cell, 'rowspan'), rows.length)] -= span;
    }
    columns = Math.max(columns, width);
    cells += row.childElementCount;
  });
  return columns * rows.length - cells;
}

function readSpan(cell: Element, name: string): number {
  const span = Number.parseInt(cell.getAttribute(name) ?? '1');
  // In a column "0" means all rows that follow.
  return span === 0 && name === 'rowspan' ? Infinity : Math.max(span || 1, 1);
}
