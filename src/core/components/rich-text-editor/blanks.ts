const TEXTS =
  'address, blockquote, center, dd, div, dt, figcaption, h1, h2, h3, h4, h5, h6, legend, li, p, pre, summary';
const PARTS = 'article, aside, details, fieldset, figure, footer, header, hgroup, main, nav, section';
const CELLS = 'caption, td, th';
const OTHERS = 'col, colgroup, dir, dl, hr, menu, ol, table, tbody, tfoot, thead, tr, ul';
/** What can hold words on lines of its own. */
export const LINES = `${TEXTS}, ${PARTS}, ${CELLS}`;
/** What stands on lines of its own. */
export const ANY_BLOCK = `:is(${LINES}, ${OTHERS}):not(pre *)`;

/**
 * Takes away what only parts the lines of the code. Nobody sees it, but browsers put the caret there, and Firefox drops
 * some of it while somebody writes.
 */
export function dropBlanks(text: Element): void {
  for (const block of text.querySelectorAll(ANY_BLOCK)) {
    [block.previousSibling, block.nextSibling].filter(isBlank).forEach((blank) => blank!.remove());
  }
}

/** Gives an element the blanks that its source had. Those between two blocks belong to the second one. */
export function restoreBlanks(element: Element, source: Node): void {
  if (source instanceof Element && source.matches(ANY_BLOCK)) {
    const { previousSibling: before, nextSibling: after } = source;
    element.before(...(isBlank(before) ? [before!.cloneNode()] : []));
    element.after(...(isBlank(after) && !source.nextElementSibling?.matches(ANY_BLOCK) ? [after!.cloneNode()] : []));
  }
}

function isBlank(node: Node | null): boolean {
  return node instanceof Text && /^[\t\n\r ]*$/.test(node.data);
}
