/** In letters. For each line that a word fills, browsers lay out the rest of it anew. */
const ENDLESS = /\S{2000}/;
/** Marks and stops stay with the letter before them. */
const PARTS = /\S{200}(?=[\p{L}\p{N}\p{S}])/gu;

/** Lets lines end within words that would keep the browser busy for minutes. Who copies them gets them whole. */
export function breakWords(text: HTMLElement): void {
  if (!ENDLESS.test(text.textContent)) {
    return;
  }
  const walker = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
  const nodes: Text[] = [];
  while (walker.nextNode()) {
    nodes.push(walker.currentNode as Text);
  }
  for (const node of nodes) {
    const [first, ...others] = node.data.replace(PARTS, '$&\0').split('\0');
    node.after(...others.flatMap((part) => [document.createElement('wbr'), part]));
    node.data = first;
  }
}
