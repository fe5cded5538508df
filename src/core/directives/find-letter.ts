/** The first one of the text. Numbers and pictures have none, and stand on the side of what is around them. */
export function findLetter(text: HTMLElement): string {
  const [letter] = /\p{L}/u.exec(text.textContent) ?? [''];
  text.classList.toggle('core-no-letters', !letter);
  return letter;
}
