import { escapeHtml } from '@core/services/escape-html';
import { ANY_BLOCK, LINES } from './blanks';
import { selectWhole } from './caret';
import { CLOSED_PLACE, CONTENTS } from './field-markup';
import { joinLooseLine, replaceWords, splitItem } from './lines';
import { IS_FIREFOX, LEAVING, listParts, replaceLines } from './replace-lines';

const IS_CHROMIUM = /Chrome\//.test(navigator.userAgent);
const CELLS = 'caption, td, th';
const JOINING = /^(deleteBy|deleteContent|insert(?!FromDrop))/;
const LISTS = 'ol, ul';

/**
 * Makes one line of two when a key does so, what is written over a selection, or a drag that takes its words away. Firefox
 * itself loses what stands behind the first formatted words of the second line, and a picture at its start. WebKit loses a
 * whole line that begins with a formula or a film.
 */
export function joinLines(field: Element, event: InputEvent | CompositionEvent): void {
  // WebKit asks here, too, before the lines are replaced.
  if (field.querySelector(`[${LEAVING}]`)) {
    return;
  }
  leaveTable();
  const isDeletion = event instanceof InputEvent && event.inputType.startsWith('delete');
  const place = findPlace(event);
  if (place && replaceBesideClosed(field, event, place)) {
    event.preventDefault();
    return;
  }
  const isHelped = IS_FIREFOX || (isDeletion && !IS_CHROMIUM && field.querySelector(CLOSED_PLACE));
  if (!place || !isHelped) {
    return;
  }
  if (isDeletion && isAlone(place)) {
    event.preventDefault();
    return;
  }
  if (findLine(place.startContainer) === findLine(place.endContainer)) {
    return;
  }
  const [cell, text] = [place.startContainer, place.endContainer].map((node) => findLine(node).closest(CELLS) ?? field);
  if (isDeletion && getSelection()!.isCollapsed && cell !== text) {
    // Firefox would take away the caption or the cells between them.
    event.preventDefault();
    return;
  }
  if (!text.contains(cell)) {
    return;
  }
  const copy = document.implementation.createHTMLDocument().importNode(text, true);
  const gap = copy.ownerDocument.createRange();
  gap.setStart(follow(copy, findPath(text, place.startContainer)), place.startOffset);
  gap.setEnd(follow(copy, findPath(text, place.endContainer)), place.endOffset);
  const skipped = [...copy.querySelectorAll(`img, ${CLOSED_PLACE}`)].find((part) => gap.intersectsNode(part));
  if (skipped && getSelection()!.isCollapsed) {
    gap.setEndBefore(skipped);
  }
  const first = findLine(gap.startContainer.childNodes[gap.startOffset] ?? gap.startContainer);
  const last = findLine(gap.endContainer);
  if (cell === text && first.closest('li') && first !== last && last.contains(first)) {
    joinLooseLine(field, (range, line) => {
      const joined = findLine(range.startContainer);
      const caret = closeGap(range, joined, line);
      if (isEmpty(joined)) {
        joined.replaceChildren(joined.ownerDocument.createElement('br'));
      }
      return caret;
    });
    if (isDeletion) {
      event.preventDefault();
    }
    return;
  }
  const isPlain = last.childNodes.length < 2 && !last.childElementCount;
  if (first === copy || last.contains(first) || (!isDeletion && isPlain && !first.closest('li'))) {
    return;
  }

  const lines = listShown(copy);
  const [start, end] = [first, last].map((line) => lines.findIndex((outer) => outer.contains(line)));
  const caret = closeGap(gap, first, last);
  copy.normalize();
  const joined = listShown(copy).slice(start, end + 1 - lines.length || undefined);
  replaceLines(listShown(text).slice(start, end + 1), joined.map((line) => line.outerHTML).join(''));
  const path = findPath(joined[0], caret.startContainer);
  getSelection()!.collapse(follow(listShown(text)[start], path), caret.startOffset);
  if (isDeletion) {
    event.preventDefault();
  }
}

/** Chromium itself puts the words behind the caret after all else that the item of a list holds. */
export function splitParagraph(field: Element, event: InputEvent): void {
  if (IS_FIREFOX && event.inputType === 'insertParagraph' && isClosedItem(findLine(getSelection()!.anchorNode!))) {
    splitItem(field);
    event.preventDefault();
    return;
  }
  if (!IS_CHROMIUM || event.inputType !== 'insertParagraph') {
    return;
  }
  const before = getSelection()!.getRangeAt(0).cloneRange();
  const line = findLine(before.startContainer);
  const behind = before.cloneRange();
  behind.setEnd(line, line.childNodes.length);
  if (!before.collapsed || !behind.toString() || !line.matches('li > :is(div, p)') || !line.nextElementSibling) {
    return;
  }
  before.setStart(line, 0);
  const halves = [before, behind].map((words) => {
    const half = line.cloneNode() as Element;
    half.append(words.cloneContents());
    keepOpen(half);
    return half.outerHTML;
  });
  replaceLines([line], halves.join(''));
  getSelection()!.collapse(findLine(getSelection()!.anchorNode!), 0);
  event.preventDefault();
}

/**
 * Makes the blank behind the caret one at which no line breaks. With another one Firefox takes away the formatted words
 * before the caret once something is typed there in a new format.
 */
export function keepBlank(): void {
  const caret = getSelection()!.getRangeAt(0);
  const line = findLine(caret.startContainer);
  const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT, (text) =>
    findLine(text) === line && caret.comparePoint(text, 0) >= 0 ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP,
  );
  const text = IS_FIREFOX && caret.collapsed && (texts.nextNode() as Text | null);
  if (!text || !/^[\t\n\r ]/.test(text.data)) {
    return;
  }
  const between = caret.cloneRange();
  between.setEnd(text, 0);
  if (!between.toString()) {
    text.replaceData(0, 1, '\u00a0');
  }
}

/** At the end of a text that ends with a table, Firefox puts the caret into that, and would write before it. */
function leaveTable(): void {
  const { anchorNode, anchorOffset, isCollapsed } = getSelection()!;
  if (IS_FIREFOX && isCollapsed && anchorOffset && anchorNode instanceof HTMLTableElement) {
    const behind = document.createRange();
    behind.setStartAfter(anchorNode);
    getSelection()!.collapse(behind.startContainer, behind.startOffset);
  }
}

/** What is selected; for a key at the border of two lines, that border. */
function findPlace(event: InputEvent | CompositionEvent): AbstractRange | undefined {
  const isKey = event instanceof InputEvent;
  if (isKey && !JOINING.test(event.inputType)) {
    return undefined;
  }
  const selected = getSelection()!.getRangeAt(0);
  if (!isKey || !selected.collapsed) {
    return selected;
  }
  const { startContainer: word, startOffset } = selected;
  const next = word instanceof Text && startOffset === word.length && word.nextSibling;
  if (
    IS_FIREFOX &&
    event.inputType === 'deleteContentForward' &&
    next instanceof Element &&
    next.matches(CLOSED_PLACE)
  ) {
    // At the end of a line, Firefox would leave a formula, or join the next line as well.
    const formula = selected.cloneRange();
    formula.setEndAfter(next);
    return formula;
  }
  const place: AbstractRange | undefined = event.getTargetRanges()[0];
  const before = place?.startContainer;
  if (!(before instanceof Element && before.matches(`${LISTS}, iframe`))) {
    return place;
  }
  // Firefox joins nothing to the last item of an inner list, and would write into a film.
  const border = selected.cloneRange();
  if (before.matches(LISTS) && place.startOffset) {
    const item = before.childNodes[place.startOffset - 1];
    border.setStart(item, item.childNodes.length);
  } else {
    border.setStartAfter(before);
  }
  return border;
}

/**
 * Whether a key would join an empty line to one that is not there. Firefox then takes the line away, and what is typed next
 * stands in none.
 */
function isAlone({ startContainer, endContainer, endOffset }: AbstractRange): boolean {
  const { anchorNode, isCollapsed } = getSelection()!;
  const line = findLine(anchorNode!);
  const isOutside = [startContainer, endContainer].some((outer) => outer !== line && outer.contains(line));
  // Into a table it goes.
  return isCollapsed && isEmpty(line) && isOutside && endContainer.childNodes[endOffset]?.nodeName !== 'TABLE';
}

/**
 * Browsers take a line for empty when nobody can write in what it holds: they take it away with the last words beside that, or
 * put a break there.
 */
function replaceBesideClosed(field: Element, event: InputEvent | CompositionEvent, place: AbstractRange): boolean {
  const line = findLine(place.startContainer);
  const isHere = line === findLine(place.endContainer) && line.querySelector(CLOSED_PLACE);
  const isKey = event instanceof InputEvent && event.cancelable && /^(delete|insertText)/.test(event.inputType);
  const range = selectWhole(place);
  // Chromium drops what is composed in the place of a formula.
  const isComposed = IS_CHROMIUM && event.type === 'compositionstart';
  if (!isHere || !(isKey || isComposed) || range.collapsed) {
    return false;
  }
  getSelection()!.removeAllRanges();
  getSelection()!.addRange(range);
  replaceWords(field, isKey ? escapeHtml(event.data ?? '') : '');
  return true;
}

function isClosedItem(line: Element): boolean {
  return (
    line.matches(`li:has(${CLOSED_PLACE})`) &&
    listParts(line).every((part) => part instanceof Element && part.matches(`br, ${CLOSED_PLACE}`))
  );
}

/** Answers where the caret stands then. */
function closeGap(gap: Range, first: Element, last: Element): Range {
  if (!first.contains(gap.startContainer)) {
    gap.setStart(first, 0);
  }
  const caret = gap.cloneRange();
  caret.collapse(true);
  gap.deleteContents();
  moveWords(last, first, caret);
  keepOpen(first);
  return caret;
}

/** Nobody could write in an empty line without the line break. Firefox would put one behind the line. */
function keepOpen(line: Element): void {
  if (isEmpty(line) && !line.querySelector('br')) {
    line.append(line.ownerDocument.createElement('br'));
  }
}

function isEmpty(line: Element): boolean {
  return !line.textContent && !line.querySelector(CONTENTS);
}

/** To the end of the words at the caret. The lists below an item go along to another item. */
function moveWords(from: Element, to: Element, caret: Range): void {
  const others = to.matches('li') ? LINES : ANY_BLOCK;
  const isBehind = (child: Element) => child.matches(LISTS) || child.contains(from);
  const next = [...to.children].find((child) => isBehind(child) && caret.comparePoint(child, 0) > 0) ?? null;
  const further = next?.contains(from) ? next.nextSibling : null;
  while (from.firstChild && !(from.firstChild instanceof Element && from.firstChild.matches(others))) {
    to.insertBefore(from.firstChild, next);
  }
  for (let empty = from; !empty.hasChildNodes(); ) {
    const outer = empty.parentElement!;
    empty.remove();
    empty = outer;
  }
  // Words behind the second line began one of their own.
  if (further && !to.contains(next) && !(further instanceof Element && further.matches(ANY_BLOCK))) {
    further.before(to.ownerDocument.createElement('br'));
  }
}

export function findLine(node: Node): Element {
  return (node instanceof Element ? node : node.parentElement!).closest(LINES)!;
}

/** Firefox drops what stands in for a comment beside a line that it replaces. */
function listShown(text: Element): Element[] {
  return [...text.querySelectorAll(':scope > :not([hidden])')];
}

function findPath(root: Node, node: Node): number[] {
  const parent = node.parentNode!;
  return node === root ? [] : [...findPath(root, parent), [...parent.childNodes].indexOf(node as ChildNode)];
}

function follow(root: Node, path: readonly number[]): Node {
  return path.reduce((node, index) => node.childNodes[index], root);
}
