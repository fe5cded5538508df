/** In milliseconds. A page that has just come may be laid out only by the second look. */
const INTERVAL = 100;

/** Reports each page whose content has no height: its texts are in the document, where tests find them, and nobody else. */
export function reportBlankPages(): void {
  const looks = new WeakMap<Element, number>();
  setInterval(() => {
    for (const content of document.querySelectorAll('ion-content')) {
      const isBlank = content.checkVisibility() && !content.clientHeight;
      looks.set(content, isBlank ? (looks.get(content) ?? 0) + 1 : 0);
      if (looks.get(content) === 2) {
        console.error(`The content of ${content.closest('.ion-page > *')?.localName} has no height`);
      }
    }
  }, INTERVAL);
}
