const LINES = 'address, blockquote, dd, div, dl, dt, figure, h1, h2, h3, h4, h5, h6, hr, li, ol, p, pre, ul';
const PARTS = 'article, aside, details, footer, header, main, nav, section, summary';
const TABLES = 'caption, col, colgroup, table, tbody, td, tfoot, th, thead, tr';
/** What stands on lines of its own. */
export const ANY_BLOCK = `:is(${LINES}, ${PARTS}, ${TABLES}):not(pre *)`;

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
