import { SOURCE_MARK } from '@core/services/html-cleaner';
import { parseHtml } from '@core/services/parse-html';
import { dropBlanks } from './blanks';

/** What a text looks like wherever it stands. All other styles belong to the page or program where it was copied. */
const KEPT_STYLES = ['font-style', 'font-weight', 'text-align', 'text-decoration-line', 'vertical-align'];
const PLAIN = /^(normal|400|start|none|baseline|)$/;
const FOREIGN_ATTRIBUTES = ['class', 'id', 'lang', 'name', 'style'];

/** Makes ordinary HTML of what other programs write. */
export function tidyPasted(text: HTMLElement): void {
  // Browsers end what they copy with a line break, and know it by its class.
  text.querySelectorAll('[hidden], br.Apple-interchange-newline').forEach((element) => element.remove());
  text.querySelectorAll<HTMLElement>(`:not([${SOURCE_MARK}])`).forEach(tidy);
  dropBlanks(text);
  addLists(text);
}

/** Firefox copies items without their list. They would stand in a paragraph, behind what is typed next. */
function addLists(text: HTMLElement): void {
  for (const item of text.querySelectorAll(':scope > :is(dd, dt, li)')) {
    const list = document.createElement(item.matches('li') ? 'ul' : 'dl');
    const { previousSibling } = item;
    if (previousSibling?.nodeName === list.nodeName) {
      (previousSibling as Element).append(item);
    } else {
      item.replaceWith(list);
      list.append(item);
    }
  }
}

function tidy(element: HTMLElement): void {
  const isNotBold = element.matches('b, strong') && PLAIN.test(element.style.fontWeight || 'bold');
  const styles = KEPT_STYLES.map((name) => [name, element.style.getPropertyValue(name)]);
  // Where it stands anyway.
  const side = element.closest('[dir="rtl" i]') ? 'right' : 'left';
  FOREIGN_ATTRIBUTES.forEach((name) => element.removeAttribute(name));
  for (const [name, value] of styles.filter(([, value]) => !PLAIN.test(value) && value !== side)) {
    element.style.setProperty(name, value);
  }
  if (isNotBold || (element.matches('span, font') && !element.hasAttributes())) {
    element.replaceWith(...element.childNodes);
  }
}

interface OpenList {
  readonly name: string;
  readonly level: number;
  readonly element: Element;
}

/**
 * Word processors write the items of a list as paragraphs, with the bullet or the number as text. What tells so is a style
 * that no cleaned text has.
 */
export function makeLists(html: string): string {
  const text = parseHtml(html);
  let open: OpenList[] = [];
  for (const paragraph of text.querySelectorAll('p[style*="mso-list"]')) {
    const [, list, digits, version] =
      /mso-list:\s*(l\d+)\s+level(\d+)\s+(lfo\d+)/.exec(paragraph.getAttribute('style')!) ?? [];
    if (!list) {
      continue;
    }
    const name = `${list} ${version}`;
    const level = Number(digits);
    if (paragraph.previousElementSibling !== open[0]?.element) {
      open = [];
    }
    open = open.filter((outer) => outer.level < level || (outer.level === level && outer.name === name));
    const label = paragraph.querySelector('[style*="mso-list"]');
    if (open.at(-1)?.level !== level) {
      const element = createList(label?.textContent ?? '', paragraph);
      const item = open.at(-1)?.element.lastElementChild;
      if (item) {
        item.append(element);
      } else {
        paragraph.before(element);
      }
      open.push({ name, level, element });
    }
    label?.remove();
    const item = document.createElement('li');
    item.append(...paragraph.childNodes);
    open.at(-1)!.element.append(item);
    paragraph.remove();
  }
  return text.innerHTML;
}

/** A list like the one of which the paragraph is the first item. */
function createList(label: string, paragraph: Element): Element {
  const [, number] = /^[^\p{L}\p{N}]*(\p{N}+|\p{L}+(?=[.)]))/u.exec(label) ?? [];
  const list = document.createElement(number ? 'ol' : 'ul');
  if (/^[ia]$/i.test(number)) {
    list.setAttribute('type', number);
  } else if (Number(number) > 1) {
    list.setAttribute('start', number);
  }
  const direction = paragraph.getAttribute('dir');
  if (direction) {
    list.setAttribute('dir', direction);
  }
  return list;
}
