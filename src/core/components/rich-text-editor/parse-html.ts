/** A document in which nothing is loaded or run. */
export function parseHtml(html: string): HTMLElement {
  // Without the tag, blanks and styles at the beginning would not become part of the text.
  return new DOMParser().parseFromString(`<body>${html}`, 'text/html').body;
}
