const BLOCKS = 'p, div, br, li, h1, h2, h3, h4, h5, h6, td, th, blockquote, pre';

/** Words are what stands between blanks. */
export function countWords(html: string): number {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  body.querySelectorAll(BLOCKS).forEach((block) => block.after(' '));
  return body.textContent.match(/\S+/g)?.length ?? 0;
}
