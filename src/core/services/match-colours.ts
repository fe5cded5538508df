import { listParents } from './limit-effort';

/** Boxes with a picture behind their words. No text keeps it: it would tell who reads. */
const pictured = new WeakSet<Element>();
const COLOURED = /background-(?:image|color: (?!initial|transparent))/;

/** Comes before anything is taken from the element. */
export function notePicture(node: Node): void {
  const isHtml = node instanceof HTMLElement;
  if (isHtml && (node.hasAttribute('background') || node.style.backgroundImage.includes('url('))) {
    pictured.add(node);
  }
}

/** The colour of words was chosen for the picture behind them, and goes with it. */
export function matchColours(element: HTMLElement): void {
  if (!element.style?.color && !element.hasAttribute('color')) {
    return;
  }
  const behind = listParents(element).find((box) => pictured.has(box) || isColoured(box));
  if (behind && !isColoured(behind)) {
    element.style.removeProperty('color');
    element.removeAttribute('color');
  }
}

function isColoured(box: Element): boolean {
  return box.hasAttribute('bgcolor') || COLOURED.test(box.getAttribute('style') ?? '');
}
