import { ANY_BLOCK } from './blanks';
import { CLOSED_PLACE } from './field-markup';

/** How many characters of the area's text stand before the caret; -1 when it is elsewhere. */
export function getCurrentCursorPosition(area: Node): number {
  const selection = getSelection();
  if (!selection?.focusNode || !area.contains(selection.focusNode)) {
    return -1;
  }
  const before = document.createRange();
  before.setStart(area, 0);
  before.setEnd(selection.focusNode, selection.focusOffset);
  return before.toString().length;
}

/** Puts the caret after that many characters, or at the end of a shorter text. */
export function setCurrentCursorPosition(area: Node, position = 0): void {
  const texts = document.createTreeWalker(area, NodeFilter.SHOW_TEXT);
  let left = position;
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (left <= text.length) {
      getSelection()?.collapse(text, left);
      return;
    }
    left -= text.length;
  }
  getSelection()?.selectAllChildren(area.lastChild ?? area);
  getSelection()?.collapseToEnd();
}

/**
 * Browsers put the caret into what is closed, too, and then drop what is typed. Between a word and a formula, Firefox takes
 * away the formula in place of a letter, unless the caret belongs to the word.
 */
export function leaveClosedPlace(): void {
  const { focusNode, focusOffset, isCollapsed } = getSelection()!;
  const place = focusNode && findClosed(focusNode);
  const next = focusNode?.childNodes[focusOffset];
  const word = next instanceof Element && next.matches(CLOSED_PLACE) && findBefore(next);
  if (isCollapsed && word instanceof Text) {
    getSelection()!.collapse(word, word.length);
  }
  if (!place || !isCollapsed) {
    return;
  }
  const side = document.createRange();
  side.setStart(place, 0);
  side.setEnd(focusNode!, focusOffset);
  const isBehind = !!side.toString();
  side.selectNode(place);
  side.collapse(!isBehind);
  getSelection()!.collapse(side.startContainer, side.startOffset);
}

/** What stands before it in its line. */
function findBefore(part: Node): Node | undefined {
  let outer = part;
  while (!outer.previousSibling && !outer.parentElement!.matches(ANY_BLOCK)) {
    outer = outer.parentElement!;
  }
  let before: Node | null = outer.previousSibling;
  while (before?.lastChild && !(before instanceof Element && before.matches(`${ANY_BLOCK}, ${CLOSED_PLACE}`))) {
    before = before.lastChild;
  }
  return before ?? undefined;
}

/** Whole formulas, also where a browser names a place within one. */
export function selectWhole({ startContainer, startOffset, endContainer, endOffset }: AbstractRange): Range {
  const range = document.createRange();
  const [first, last] = [startContainer, endContainer].map(findClosed);
  range.setStart(startContainer, startOffset);
  range.setEnd(endContainer, endOffset);
  if (first) {
    range.setStartBefore(first);
  }
  if (last) {
    range.setEndAfter(last);
  }
  return range;
}

function findClosed(node: Node): Element | null | undefined {
  return (node instanceof Element ? node : node.parentElement)?.closest(CLOSED_PLACE);
}

/** Firefox selects whole lines when it undoes. The caret would go on beside them, where a key takes away the next one. */
export function selectWithinLines(): void {
  const { startContainer, startOffset, endContainer, endOffset } = getSelection()!.getRangeAt(0);
  const first = findLine(startContainer.childNodes[startOffset], 'firstChild');
  const last = findLine(endContainer.childNodes[endOffset - 1], 'lastChild');
  getSelection()!.setBaseAndExtent(
    first ?? startContainer,
    first ? 0 : startOffset,
    last ?? endContainer,
    last ? last.childNodes.length : endOffset,
  );
}

function findLine(node: Node | null | undefined, next: 'firstChild' | 'lastChild'): Element | undefined {
  const isLine = node instanceof Element && node.matches(`${ANY_BLOCK}:not(hr)`);
  return isLine ? (findLine(node[next], next) ?? node) : undefined;
}
