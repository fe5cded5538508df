import { parseHtml } from '@core/services/parse-html';

/** What is worth keeping without a word beside it. */
export const CONTENTS = 'audio, hr, iframe, img, math, svg, table, video';
export const TEXT_BLOCKS = 'p, h1, h2, h3';
export const BLOCKS = `${TEXT_BLOCKS}, ul, ol`;

/** Lets each paragraph begin on the side of its own script. */
export function followScripts(field: Element): void {
  field.querySelectorAll(`:scope > :is(${BLOCKS}):not([dir])`).forEach((block) => block.setAttribute('dir', 'auto'));
}

/** Readers see the text on pages that do not look at the script. */
export function nameDirections(text: Element): void {
  followScripts(text);
  for (const block of text.querySelectorAll(`:scope > [dir="auto"]`)) {
    if (block.matches(':dir(rtl)')) {
      block.setAttribute('dir', 'rtl');
    } else {
      block.removeAttribute('dir');
    }
  }
}

/** Browsers put a new list into the paragraph or heading where it was begun, but HTML has no place for it there. */
export function freeLists(text: Element): void {
  for (const outer of text.querySelectorAll(`:is(${TEXT_BLOCKS}):has(> :is(${BLOCKS}))`)) {
    let rest: Element | null = null;
    for (const node of [...outer.childNodes]) {
      if (node instanceof Element && node.matches(BLOCKS)) {
        outer.before(node);
        rest = null;
      } else {
        rest ??= outer.parentElement!.insertBefore(outer.cloneNode() as Element, outer);
        rest.append(node);
      }
    }
    outer.remove();
  }
}

/**
 * What is inserted there takes the place of the lines. With another start Firefox would keep the last one, empty, behind
 * it; with another end WebKit would write the next one anew.
 */
export function coverLines(range: Range, first: Element, last = first): void {
  range.setStartBefore(first);
  range.setEnd(last, last.childNodes.length);
}

/** Paragraphs and lists that are pasted over a whole line take its place. */
export function takeLineAlong(range: Range, pasted: string): void {
  const { startContainer: start, endContainer: end } = range;
  const line = (start instanceof Element ? start : start.parentElement!).closest(TEXT_BLOCKS);
  const areBlocks = [...parseHtml(pasted).childNodes].every((node) => node instanceof Element && node.matches(BLOCKS));
  if (areBlocks && line?.contains(end) && line.textContent === range.toString() && !line.querySelector(CONTENTS)) {
    coverLines(range, line);
  }
}
