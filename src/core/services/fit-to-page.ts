import { LETTERS } from '@core/lang/locales';
import { measure } from './css-lengths';

/** In pixels, of the narrowest one. */
const PAGE = 280;

/** How many percent of the page looks may take that were chosen for a sheet of paper. */
const SHARES = [
  { looks: /^(?:margin|padding)-(?:left|right|inline)/, share: 30 },
  // Browsers measure it by what the margin leaves.
  { looks: /^text-indent$/, share: 42 },
  { looks: /^m(?:ax|in)-width$/, share: 100 },
];

/** They hold words, which need more lines on a phone, or pictures. */
const BOXES =
  'article, aside, blockquote, div, dd, dt, figcaption, figure, footer, h1, h2, h3, h4, h5, h6, header, li, p, section, span';
/** What has no shape of its own fills the height of its box. */
const FILLING = 'audio, iframe, svg, video';

/** Texts are made for sheets of paper and wide screens. What lies beside the page of a phone nobody would reach. */
export function fitToPage(element: HTMLElement): void {
  const { style } = element;
  if (measure(style.textIndent) < 0 && !hasRoomBeside(element)) {
    style.removeProperty('text-indent');
  }
  // A table scrolls by itself, and may be wide.
  for (const look of element.matches('table, td, th') ? [] : Array.from(style)) {
    const value = style.getPropertyValue(look);
    const fitting = look === 'grid-template-columns' ? fitColumns(value) : fitShare(look, value);
    if (fitting !== value) {
      // "none" has no part, and goes.
      style.removeProperty(look);
      style.setProperty(look, fitting);
    }
  }
  if (element.matches('img, video') && (style.width || element.hasAttribute('width'))) {
    // It keeps its shape where it becomes narrower.
    style.removeProperty('height');
  } else if (style.height && growsWithContents(element)) {
    // A picture becomes lower on a phone, and leaves no gap.
    style.minHeight = element.querySelector('img') ? '' : style.height;
    style.removeProperty('height');
  }
}

function fitShare(look: string, value: string): string {
  const share = SHARES.find(({ looks }) => looks.test(look))?.share;
  if (!share || value === 'auto' || Math.abs(measure(value, PAGE / 100)) <= (PAGE / 100) * share) {
    return value;
  }
  return value.startsWith('-') ? `max(${value}, -${share}%)` : `min(${value}, ${share}%)`;
}

function fitColumns(value: string): string {
  return value.replace(/(minmax\()?(\d+px)/g, (_, least, size) =>
    least ? `minmax(min(${size}, 100%)` : `minmax(0, ${size})`,
  );
}

/** Whether there is a margin into which the first line of the paragraph can begin. */
function hasRoomBeside(paragraph: HTMLElement): boolean {
  const { style } = paragraph;
  const direction = style.direction || paragraph.closest('[dir]:not([dir="auto" i])')?.getAttribute('dir');
  const [letter = ''] = direction ? [] : (/\p{L}/u.exec(paragraph.textContent) ?? []);
  const side = direction?.toLowerCase() === 'rtl' || LETTERS.rtl.test(letter) ? 'right' : 'left';
  const looks = ['margin', 'padding'].flatMap((name) => [`${name}-${side}`, `${name}-inline-start`]);
  const room = looks.reduce((sum, look) => sum + (measure(style.getPropertyValue(look)) || 0), 0);
  return room >= -measure(style.textIndent);
}

/** Else words would lie upon what follows. */
function growsWithContents(box: HTMLElement): boolean {
  return (
    box.matches(BOXES) &&
    !!(box.textContent.trim() || box.querySelector('img')) &&
    !box.querySelector(FILLING) &&
    !/auto|scroll/.test(box.style.overflow)
  );
}
