import { replaceLines } from './lists';

const IS_FIREFOX = /Firefox\//.test(navigator.userAgent);
const JOINING = /^(deleteByCut|deleteContent|insert(?!FromDrop))/;
const LINES = 'blockquote, div, h1, h2, h3, h4, h5, h6, li, p, pre, td, th';
const LISTS = 'ol, ul';

/**
 * Makes one line of two when a key does so, or what is written over a selection. Firefox itself loses what stands behind the
 * first formatted words of the second line, and a picture at its start.
 */
export function joinLines(field: Element, event: InputEvent | CompositionEvent): void {
  const place = IS_FIREFOX && findPlace(event);
  if (!place || findLine(place.startContainer) === findLine(place.endContainer)) {
    return;
  }
  const text = findLine(place.endContainer).closest('td, th') ?? field;
  if (!text.contains(place.startContainer)) {
    return;
  }
  const copy = document.implementation.createHTMLDocument().importNode(text, true);
  const gap = copy.ownerDocument.createRange();
  gap.setStart(follow(copy, findPath(text, place.startContainer)), place.startOffset);
  gap.setEnd(follow(copy, findPath(text, place.endContainer)), place.endOffset);
  const skipped = [...copy.querySelectorAll('img')].find((image) => gap.intersectsNode(image));
  if (skipped && getSelection()!.isCollapsed) {
    gap.setEndBefore(skipped);
  }
  const first = findLine(gap.startContainer.childNodes[gap.startOffset] ?? gap.startContainer);
  const last = findLine(gap.endContainer);
  const isDeletion = event instanceof InputEvent && event.inputType.startsWith('delete');
  if (first === copy || last.contains(first) || (!isDeletion && !last.childElementCount)) {
    return;
  }

  const lines = [...copy.children];
  const [start, end] = [first, last].map((line) => lines.findIndex((outer) => outer.contains(line)));
  const caret = closeGap(gap, first, last);
  copy.normalize();
  const joined = [...copy.children].slice(start, end + 1 - lines.length || undefined);
  replaceLines([text.children[start], text.children[end]], joined.map((line) => line.outerHTML).join(''));
  getSelection()!.collapse(follow(text, findPath(copy, caret.startContainer)), caret.startOffset);
  if (isDeletion) {
    event.preventDefault();
  }
}

/** What is selected; for a key at the border of two lines, that border. */
function findPlace(event: InputEvent | CompositionEvent): AbstractRange | undefined {
  const isKey = event instanceof InputEvent;
  if (isKey && !JOINING.test(event.inputType)) {
    return undefined;
  }
  const selected = getSelection()!.getRangeAt(0);
  return isKey && selected.collapsed ? event.getTargetRanges()[0] : selected;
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
  return caret;
}

/** To the end of the words at the caret. The lists below an item go along to another item. */
function moveWords(from: Element, to: Element, caret: Range): void {
  const others = to.matches('li') ? LINES : `${LINES}, ${LISTS}`;
  const next = [...to.children].find((child) => child.matches(LISTS) && caret.comparePoint(child, 0) > 0) ?? null;
  while (from.firstChild && !(from.firstChild instanceof Element && from.firstChild.matches(others))) {
    to.insertBefore(from.firstChild, next);
  }
  for (let empty = from; !empty.hasChildNodes(); ) {
    const outer = empty.parentElement!;
    empty.remove();
    empty = outer;
  }
}

function findLine(node: Node): Element {
  return (node instanceof Element ? node : node.parentElement!).closest(LINES)!;
}

function findPath(root: Node, node: Node): number[] {
  const parent = node.parentNode!;
  return node === root ? [] : [...findPath(root, parent), [...parent.childNodes].indexOf(node as ChildNode)];
}

function follow(root: Node, path: readonly number[]): Node {
  return path.reduce((node, index) => node.childNodes[index], root);
}
