import { getCurrentCursorPosition, setCurrentCursorPosition } from './caret';
import { BLOCKS, CLOSED_PLACE, CONTENTS, TEXT_BLOCKS, coverLines } from './field-markup';

/** By the commands that switch them on and off. */
const TAGS = new Map([
  ['insertUnorderedList', 'ul'],
  ['insertOrderedList', 'ol'],
]);

export const LISTS = [...TAGS.keys()];

/**
 * Where Chromium and WebKit part a line whose kind changes. What stands behind a line break within formatted words they write
 * twice.
 */
const PARTING = `:not(${TEXT_BLOCKS}, li) > br, ${CLOSED_PLACE}`;

/** Makes a list of the selected lines, or lines of a list. */
export function toggleList(command: string): void {
  const field = findWrapper();
  const selection = getSelection()!;
  const tag = TAGS.get(command)!;
  const lines = findLines(field);
  const [line] = lines;
  if (line?.matches(tag)) {
    flattenList(line);
  }
  const items = findItems(field, command);
  if (selection.isCollapsed && line?.matches(TEXT_BLOCKS) && !line.textContent && !line.querySelector(CONTENTS)) {
    if (!line.matches('p')) {
      // It would be as large as the heading in whose place it stands.
      document.execCommand('formatBlock', false, '<p>');
    }
    // Browsers begin a list within the paragraph, and put the lines that are pasted there beside it.
    replaceLines(findLines(field), `<${tag}><li></li></${tag}>`);
  } else if (
    line?.matches(TEXT_BLOCKS) &&
    (lines.some(isList) || lines.some(isParted)) &&
    lines.every((one) => one.matches(BLOCKS))
  ) {
    // Browsers make a list of each item when a paragraph comes first.
    const made = lines.map((one) => (one.matches(TEXT_BLOCKS) ? `<li>${one.innerHTML}</li>` : one.innerHTML));
    keepCaret(field, () => {
      replaceLines(lines, `<${tag}>${made.join('')}</${tag}>`);
      selectLine(field);
    });
  } else if ((items.length > 1 || items.some(isParted)) && !items.some((item) => item.querySelector('ol, ul'))) {
    const end = items.at(-1)!;
    const lines = items.map((item) => (item.querySelector(TEXT_BLOCKS) ? item.innerHTML : `<p>${item.innerHTML}</p>`));
    keepCaret(field, () => {
      selection.setBaseAndExtent(items[0], 0, end, end.childNodes.length);
      if (items.length === 1) {
        document.execCommand('delete');
      }
      document.execCommand(command);
      // Browsers make one line of them all.
      document.execCommand('insertHTML', false, lines.join(''));
    });
  } else {
    document.execCommand(command);
    if (!document.queryCommandState(command)) {
      // What was an item can stand in no paragraph now.
      document.execCommand('formatBlock', false, document.queryCommandValue('formatBlock') || 'p');
    }
  }
}

/** Makes paragraphs or headings of the selected lines. Beside them, lists stay: browsers would make a list of each item. */
export function formatLines(tag: string): void {
  const field = findWrapper();
  const lines = findLines(field);
  if (lines.length < 2 || !lines.some(isList)) {
    formatSelected(field, lines, tag);
    return;
  }
  const all = [...field.children];
  const before = all.indexOf(lines[0]);
  const after = all.length - all.indexOf(lines.at(-1)!);
  const runs: Element[][] = [[]];
  lines.forEach((line) => (isList(line) ? runs.push([]) : runs.at(-1)!.push(line)));
  for (const run of runs.filter(({ length }) => length)) {
    selectLines(run[0], run.at(-1)!);
    formatSelected(field, run, tag);
  }
  selectLines(field.children[before], field.children[field.children.length - after]);
}

function formatSelected(field: Element, lines: readonly Element[], tag: string): void {
  if (lines.some(isParted) && lines.every((line) => line.matches(TEXT_BLOCKS))) {
    const made = lines.map(({ innerHTML }) => `${tag}${innerHTML}${tag.replace('<', '</')}`);
    keepCaret(field, () => replaceLines(lines, made.join('')));
  } else {
    document.execCommand('formatBlock', false, tag);
  }
}

/** Sites put whole texts into one element, or into the cells of a table. */
function findWrapper(): Element {
  const { commonAncestorContainer: outer } = getSelection()!.getRangeAt(0);
  return (outer instanceof Element ? outer : outer.parentElement!).closest('article, div, section, td, th')!;
}

/** The selected paragraphs and lists. After a triple click the selection ends where the next one begins. */
function findLines(field: Element): Element[] {
  const range = getSelection()!.getRangeAt(0).cloneRange();
  const lines = [...field.children].filter((line) => range.intersectsNode(line));
  const last = lines.at(-1);
  if (lines.length > 1 && last!.textContent) {
    range.setStart(last!, 0);
    return range.toString() ? lines : lines.slice(0, -1);
  }
  return lines;
}

function isParted(line: Element): boolean {
  return !!line.querySelector(PARTING);
}

function keepCaret(field: Element, work: () => void): void {
  const { isCollapsed } = getSelection()!;
  const caret = getCurrentCursorPosition(field);
  work();
  if (isCollapsed) {
    setCurrentCursorPosition(field, caret);
  }
}

function isList(line: Element): boolean {
  return line.matches('ol, ul');
}

function selectLines(first: Element, last: Element): void {
  getSelection()!.setBaseAndExtent(first, 0, last, last.childNodes.length);
}

/** In one step, so that one undoes it. */
export function replaceLines(lines: readonly Element[], html: string): void {
  const range = document.createRange();
  coverLines(range, lines[0], lines.at(-1));
  const selection = getSelection()!;
  selection.removeAllRanges();
  selection.addRange(range);
  document.execCommand('insertHTML', false, html);
}

/** All of the line where the caret stands. */
function selectLine(field: Element): void {
  const selection = getSelection()!;
  const line = [...field.children].find((child) => child.contains(selection.anchorNode));
  selection.selectAllChildren(line ?? field);
}

/** Browsers would join the lines of inner lists. Only for a list that is selected as a whole. */
function flattenList(list: Element): void {
  const selection = getSelection()!;
  const items = [...list.querySelectorAll('li')];
  const inner = [...list.querySelectorAll('ol, ul')];
  const isWhole = !selection.isCollapsed && items.every((item) => selection.containsNode(item, true));
  if (!isWhole || !inner.length || inner.some(({ tagName }) => tagName !== list.tagName)) {
    return;
  }
  const field = list.parentElement!;
  const flat = list.cloneNode() as Element;
  flat.append(...items.map(copyLine));
  replaceLines([list], flat.outerHTML);
  selectLine(field);
}

function copyLine(item: Element): Element {
  const line = item.cloneNode(true) as Element;
  line.querySelectorAll('ol, ul').forEach((list) => list.replaceWith('\n'));
  line.innerHTML = line.innerHTML.trim();
  return line;
}

function findItems(field: Element, command: string): Element[] {
  const items = document.queryCommandState(command) ? [...field.querySelectorAll('li')] : [];
  return items.filter((item) => getSelection()!.containsNode(item, true));
}
