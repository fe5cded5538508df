import { parseHtml } from '@core/services/parse-html';
import { ANY_BLOCK } from './blanks';

/** What is worth keeping without a word beside it. */
export const CONTENTS = 'audio, hr, iframe, img, math, svg, table, video';
export const TEXT_BLOCKS = 'p, h1, h2, h3';
export const BLOCKS = `${TEXT_BLOCKS}, ul, ol`;

/** Nobody can write in them. */
export const CLOSED = 'audio, math, svg, template, video';
export const CLOSED_PLACE = 'span[contenteditable="false"]';

/** Browsers would write into a formula beside the caret: that would show, but never reach the site. */
export function closeParts(html: string): string {
  const text = parseHtml(html);
  const parts = text.querySelectorAll(`:is(${CLOSED}):not(:is(${CLOSED}) *)`);
  for (const part of parts) {
    const place = text.ownerDocument.createElement('span');
    place.contentEditable = 'false';
    part.replaceWith(place);
    place.append(part);
  }
  return parts.length ? text.innerHTML : html;
}

/** Firefox moves what is closed behind the words that it formats. `keepClosed` closes it again. */
export function openParts(field: Element): void {
  field.querySelectorAll(CLOSED_PLACE).forEach((place) => place.removeAttribute('contenteditable'));
}

/** WebKit opens them again in what it inserts. */
export function keepClosed(field: Element): void {
  for (const place of field.querySelectorAll(`span:not([contenteditable]):has(> :is(${CLOSED}))`)) {
    if (place.childNodes.length === 1) {
      place.setAttribute('contenteditable', 'false');
    }
  }
}

/** Lets each paragraph begin on the side of its own script, unless the site's text has it on the other one. */
export function followScripts(field: Element): void {
  for (const block of field.querySelectorAll<HTMLElement>(`:scope > :is(${BLOCKS}):not([dir="auto"])`)) {
    const { dir } = block;
    block.dir = 'auto';
    if (dir && !block.matches(`:dir(${dir})`)) {
      block.dir = dir;
    }
  }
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

/** Browsers put lists and lines into the paragraph or heading where they were begun, but HTML has no place for them there. */
export function freeBlocks(text: Element): void {
  for (const outer of text.querySelectorAll(`:is(${TEXT_BLOCKS}):has(> :is(${ANY_BLOCK}))`)) {
    findLooseLines(outer).forEach((line) => wrapLine(line, outer));
    outer.replaceWith(...outer.childNodes);
  }
}

/** Browsers write beside the paragraphs, too: next to a table, for instance, or in the place of what was selected. */
export function addParagraphs(text: Element): void {
  const paragraph = text.ownerDocument.createElement('p');
  findLooseLines(text)
    .filter(hasWords)
    .forEach((line) => wrapLine(line, paragraph));
}

export function hasLooseWords(text: Element): boolean {
  return findLooseLines(text).some(hasWords);
}

/** What stands beside the blocks there, line by line. */
function findLooseLines(outer: Element): ChildNode[][] {
  const lines: ChildNode[][] = [[]];
  for (const node of outer.childNodes) {
    if (node instanceof Element && (node.matches(ANY_BLOCK) || node.querySelector(ANY_BLOCK))) {
      lines.push([]);
    } else {
      lines.at(-1)!.push(node);
    }
  }
  return lines.filter(({ length }) => length);
}

function hasWords(line: readonly ChildNode[]): boolean {
  return line.some((node) => !(node instanceof Comment) && node.textContent!.trim());
}

function wrapLine(line: readonly ChildNode[], outer: Element): void {
  const own = outer.cloneNode() as Element;
  line[0].before(own);
  own.append(...line);
}

/** Paragraphs and lists that are pasted over a whole line take its place. */
export function takeLineAlong(range: Range, pasted: string): void {
  const { startContainer: start, endContainer: end } = range;
  if (start.nodeName === 'HR') {
    // Firefox puts the caret into it, where nothing that is pasted would stay.
    range.setStartBefore(start);
    range.collapse(true);
    return;
  }
  const line = (start instanceof Element ? start : start.parentElement!).closest(TEXT_BLOCKS);
  const areBlocks = [...parseHtml(pasted).childNodes].every((node) => node instanceof Element && node.matches(BLOCKS));
  if (areBlocks && line?.contains(end) && line.textContent === range.toString() && !line.querySelector(CONTENTS)) {
    // With another start Firefox would keep the line, empty, behind them; with another end WebKit would write the next one anew.
    range.setStartBefore(line);
    range.setEnd(line, line.childNodes.length);
  }
}
