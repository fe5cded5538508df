/** In letters. For each line that a word fills, browsers lay out the rest of it anew. */
const ENDLESS = /\S{2000}/;
/** Marks and stops stay with the letter before them. */
const PARTS = /\S{200}(?=[\p{L}\p{N}\p{S}])/gu;

/** Some editors put blanks between all words of a line at which it may not end. */
const JOINED = /(?<!\S)\S+(?:\u00a0\S+){3,}/g;

/**
 * Lets lines end between words that would else be cut, and within those that would keep the browser busy for minutes. Who
 * copies these gets them whole.
 */
export function breakWords(text: HTMLElement): void {
  if (!ENDLESS.test(text.textContent) && text.textContent.search(JOINED) < 0) {
    return;
  }
  const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
  const nodes: Text[] = [];
  while (walker.nextNode()) {
    nodes.push(walker.currentNode as Text);
  }
  for (const node of nodes) {
    const loose = node.data.replace(JOINED, (words) => words.replaceAll('\u00a0', ' '));
    const [first, ...others] = loose.replace(PARTS, '$&\0').split('\0');
    node.after(...others.flatMap((part) => [document.createElement('wbr'), part]));
    if (first !== node.data) {
      node.data = first;
    }
  }
}
