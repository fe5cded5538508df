import { escapeHtml } from './escape-html';
import { parseHtml } from './parse-html';

/** What may be a tag, or else the character that would begin one. */
const TAG = /<\/?([a-z][\w:-]*)(?![\w:-])((?:[^<>"']|"[^"]*"|'[^']*')*)>|<(?=\/?[a-z])/gi;
const FLAGS =
  'allowfullscreen|autoplay|checked|compact|controls|default|disabled|hidden|ismap|loop|multiple|muted|noshade|nowrap|open|playsinline|readonly|required|reversed|selected';
/** The "and c" of "a<b and c>d" are none. */
const ATTRIBUTES = new RegExp(`^(?:[\\s/]+(?:[\\w:@.-]+\\s*=.*|(?:${FLAGS})(?![^\\s/])))*[\\s/]*$`, 'is');
/** In them tags mean something else. */
const OTHER_LANGUAGES = /<(?:math|script|style|svg)\b/i;

/**
 * What the user typed, as HTML. What comes from a rich text editor is HTML already, and so is the code of a text. In both
 * a "<" that begins no tag stays what it is.
 */
export function formatHtmlLines(text: string): string {
  let isMarkup = false;
  const marked = text.replace(TAG, (part, name?: string, attributes = '') => {
    const isTag = !!name && ATTRIBUTES.test(attributes);
    isMarkup ||= isTag && isElement(name);
    return isTag && (isElement(name) || isOwnElement(text, name)) ? part : part.replace('<', '&lt;');
  });
  if (!isMarkup) {
    return text && `<p>${escapeHtml(text).replace(/\r\n|\r|\n/g, '<br>')}</p>`;
  }
  return OTHER_LANGUAGES.test(text) ? text : marked;
}

/** What the user typed when all of the markup was made of it. Any other text is returned as it is. */
export function readHtmlLines(html: string): string {
  const text = html.startsWith('<p>') ? (parseHtml(html.replaceAll('<br>', '\n')).textContent ?? '') : '';
  return text && formatHtmlLines(text) === html ? text : html;
}

/** What a form holds of a text, as HTML. A text that nobody changed is returned as it came. */
export function readWritten(written: string, before: string): string {
  const html = formatHtmlLines(written);
  // As browsers have it in a field.
  return [written, html].includes(before.replace(/\r\n?/g, '\n')) ? before : html;
}

function isElement(name: string): boolean {
  return !(document.createElement(name) instanceof HTMLUnknownElement);
}

/** Sites and word processors have some that browsers do not know. */
function isOwnElement(text: string, name: string): boolean {
  return /[:-]/.test(name) || text.includes(`</${name}>`);
}
