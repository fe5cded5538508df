/** In milliseconds. */
const SETTLING = 1500;
const USER = ['pointerdown', 'wheel', 'keydown'];

/**
 * Scrolls to an element of the content. Texts and pictures above it may come a moment later, so it is brought back into
 * sight until all have their size, or until the user does something. Of what is too long the beginning shows.
 */
export function scrollIntoSight(element: Element, content: Element): void {
  const show = () =>
    element.scrollIntoView({ block: element.clientHeight > content.clientHeight / 2 ? 'start' : 'center' });
  const moves = new ResizeObserver(show);
  for (let part = element.parentElement; part && part !== content; part = part.parentElement) {
    moves.observe(part);
  }
  const end = new AbortController();
  end.signal.addEventListener('abort', () => moves.disconnect());
  USER.forEach((type) => addEventListener(type, () => end.abort(), { signal: end.signal, capture: true }));
  setTimeout(() => end.abort(), SETTLING);
  show();
}
