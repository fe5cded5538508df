/** Tags that are looked at together. */
const PART = 50;
const PARTS = new RegExp(`<(?:[^<]*<){0,${PART - 1}}[^<]*`, 'g');
/** No text that people wrote holds so many elements within each other. */
export const DEEPEST = 200;
/** Nor does a tag there bring so many of them. */
const MOST_FOR_TAG = 10;

/** A document in which nothing is loaded or run. */
export function parseHtml(html: string): HTMLElement {
  // Without the tag, blanks and styles at the beginning would not become part of the text.
  return new DOMParser().parseFromString(`<body>${untangle(html)}`, 'text/html').body;
}

/** What shows of it is parsed and cleaned anew. */
export function writeHtml(contents: Node): string {
  const template = document.createElement('template');
  template.content.append(contents);
  return template.innerHTML;
}

/**
 * The text without its markup when that would keep the browser busy for minutes: for each tag it looks through all elements
 * that are open, and some of them it opens anew with each paragraph.
 */
export function untangle(html: string): string {
  return isTangled(html) ? html.replace(/<[^<>]*>?/g, ' ') : html;
}

/** Only the browser knows what it makes of tags, so it reads them bit by bit. */
function isTangled(html: string): boolean {
  const parts = html.match(PARTS) ?? [];
  if (parts.length * PART <= DEEPEST) {
    return false;
  }
  const page = document.implementation.createHTMLDocument();
  const observer = new MutationObserver(() => {});
  observer.observe(page, { childList: true, subtree: true });
  page.write('<body>');
  return parts.some((part) => {
    // What is in a template would lie outside the page.
    page.write(part.replace(/<(\/?)template/gi, '<$1section'));
    const changes = observer.takeRecords();
    return changes.length > PART * MOST_FOR_TAG || countParents(changes.at(-1)?.target) > DEEPEST;
  });
}

function countParents(node?: Node): number {
  let count = 0;
  for (let parent = node?.parentNode; parent; parent = parent.parentNode) {
    count++;
  }
  return count;
}
