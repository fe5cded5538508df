import { ANY_BLOCK } from './blanks';
import { CLOSED_PLACE } from './field-markup';

export const IS_FIREFOX = /Firefox\//.test(navigator.userAgent);
/** In an empty line at the end of what is inserted. Firefox puts one there itself. */
const LAST_BREAK = /(?<=>)<br>(?=(?:<\/\w+>)+$)/;
/** The style sheet shows such lines, and all in them, as words of one line. */
export const LEAVING = 'data-leaving';

/** Makes the text what its changed copy is. */
export function replaceChanged(text: Element, copy: Element): void {
  if (copy.isEqualNode(text)) {
    return;
  }
  const [from, to] = [[...text.childNodes], [...copy.childNodes]];
  const most = Math.min(from.length, to.length) - 1;
  let start = Math.min(countEqual(from, to), most);
  let end = Math.min(countEqual([...from].reverse(), [...to].reverse()), most - start);
  // Browsers join what they insert to the line beside it, unless words of a line of their own stood there.
  while (start && !(isBorder(from.slice(0, start).reverse()) && isWord(listParts(from[start])[0]))) {
    start--;
  }
  while (end && !(isBorder(from.slice(-end)) && isWord(listParts(from.at(-1 - end)!).at(-1)))) {
    end--;
  }
  if (!end && !isWord(listParts(text).at(-1))) {
    start = 0;
  }
  const made = to.slice(start, to.length - end);
  made.forEach((node) => node.normalize());
  const html = copy.ownerDocument.createElement('div');
  html.append(...made.map((node) => node.cloneNode(true)));
  replaceLines(from.slice(start, from.length - end), html.innerHTML);
}

/**
 * In one step, so that one undoes it. Chromium and WebKit would leave the first block, write into it, and join the last line
 * to the next one. What shows as words they take away as a whole, and so they do with what is closed.
 */
export function replaceLines(lines: readonly Node[], html: string): void {
  const elements = lines.filter((line) => line instanceof Element);
  const closed = elements.flatMap((element) => [element, ...element.querySelectorAll('*')]).filter(isWordless);
  elements.forEach((element) => element.setAttribute(LEAVING, ''));
  closed.forEach((element) => element.setAttribute('contenteditable', 'false'));
  const range = document.createRange();
  range.setStartBefore(lines[0]);
  range.setEndAfter(lines.at(-1)!);
  const selection = getSelection()!;
  selection.removeAllRanges();
  selection.addRange(range);
  document.execCommand('insertHTML', false, IS_FIREFOX ? html.replace(LAST_BREAK, '') : html);
  elements.forEach((element) => element.removeAttribute(LEAVING));
  closed.forEach((element) => element.removeAttribute('contenteditable'));
}

/** The words, pictures and breaks of a text. */
export function listParts(node: ChildNode): ChildNode[] {
  return isPart(node) ? [node] : [...node.childNodes].flatMap(listParts);
}

export function isPart(node: Node): boolean {
  return !node.hasChildNodes() || (node instanceof Element && node.matches(CLOSED_PLACE));
}

function countEqual(from: readonly Node[], to: readonly Node[]): number {
  const index = from.findIndex((node, index) => !node.isEqualNode(to[index] ?? null));
  return index < 0 ? from.length : index;
}

/** Whether a line begins or ends before those nodes. */
function isBorder(nodes: readonly Node[]): boolean {
  // Firefox drops what stands in for a comment beside the lines that it replaces, the others at the start of them.
  const next = nodes.find((node) => IS_FIREFOX || !isHidden(node));
  return !next || (next instanceof Element && next.matches(`${ANY_BLOCK}:not(hr)`));
}

/** It stands in for a comment. */
function isHidden(node: Node): boolean {
  return node instanceof Element && node.matches('[hidden]');
}

function isWord(part?: Node): boolean {
  return part instanceof Text && !part.parentElement!.closest('table');
}

function isWordless(element: Element): boolean {
  return element.matches('table') || (element.matches(':has(> br:only-child)') && !element.textContent);
}
