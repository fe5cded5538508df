/** In letters, as ten thousand words have them. Shorter texts are laid out as a whole. */
const LONG = 50_000;
const PART = 10_000;
/** Ends with a word where there is one. */
const PIECES = new RegExp(`[^]{1,${PART}}(?!\\S)|[^]{1,${PART}}`, 'gu');
/** No box may stand between them and what they are a part of. */
const BOUND = 'caption, col, colgroup, dd, dt, legend, li, rp, rt, summary, tbody, td, tfoot, th, thead, tr';

/**
 * Lets the browser lay out only what is near the screen. It needs a minute for a paragraph of a few hundred kilobytes whose
 * direction changes with each letter.
 */
export function layOutInParts(text: HTMLElement): void {
  if (text.textContent.length > LONG) {
    divide(text);
  }
}

function divide(box: HTMLElement): void {
  let part: HTMLElement | undefined;
  let room = 0;
  for (const node of [...box.childNodes].flatMap(cut)) {
    const { length } = node.textContent!;
    const isLong = length > PART && node instanceof HTMLElement;
    if (isLong) {
      divide(node);
    }
    if (isLong || (node instanceof Element && node.matches(BOUND))) {
      part = undefined;
    } else if (part || !isBlank(node)) {
      if (!part || length > room) {
        part = Object.assign(document.createElement('div'), { className: 'core-text-part' });
        node.before(part);
        room = PART;
      }
      part.append(node);
      room -= length;
    }
  }
}

/** Such as what parts the lines of the code. */
function isBlank(node: ChildNode): boolean {
  return node instanceof Text && !node.data.trim();
}

function cut(node: ChildNode): ChildNode[] {
  if (!(node instanceof Text) || node.length <= PART) {
    return [node];
  }
  const pieces = node.data.match(PIECES)!.map((piece) => new Text(piece));
  node.replaceWith(...pieces);
  return pieces;
}
