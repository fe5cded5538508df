import { CONTENTS, TEXT_BLOCKS } from './field-markup';

/** By the commands that switch them on and off. */
const TAGS = new Map([
  ['insertUnorderedList', 'ul'],
  ['insertOrderedList', 'ol'],
]);

export const LISTS = [...TAGS.keys()];

/** Makes a list of the selected lines, or lines of a list. */
export function toggleList(field: Element, command: string): void {
  const selection = getSelection()!;
  const findLine = () => [...field.children].find((child) => child.contains(selection.anchorNode));
  const line = findLine();
  if (line?.matches(TAGS.get(command)!)) {
    flattenList(line);
  }
  const items = findItems(field, command);
  if (selection.isCollapsed && line?.matches(TEXT_BLOCKS) && !line.textContent && !line.querySelector(CONTENTS)) {
    if (!line.matches('p')) {
      // It would be as large as the heading in whose place it stands.
      document.execCommand('formatBlock', false, '<p>');
    }
    // Browsers begin a list within the paragraph, and put the lines that are pasted there beside it.
    selection.selectAllChildren(findLine()!);
    const tag = TAGS.get(command);
    document.execCommand('insertHTML', false, `<${tag}><li><br></li></${tag}>`);
  } else if (items.length > 1 && !items.some((item) => item.querySelector('ol, ul'))) {
    const end = items.at(-1)!;
    selection.setBaseAndExtent(items[0], 0, end, end.childNodes.length);
    const lines = items.map(({ innerHTML }) => `<p>${innerHTML}</p>`);
    document.execCommand(command);
    // Browsers make one line of them all.
    document.execCommand('insertHTML', false, lines.join(''));
  } else {
    document.execCommand(command);
    if (!document.queryCommandState(command)) {
      // What was an item can stand in no paragraph now.
      document.execCommand('formatBlock', false, document.queryCommandValue('formatBlock') || 'p');
    }
  }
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
  const end = items.at(-1)!;
  const { parentElement: field } = list;
  const flat = list.cloneNode() as Element;
  flat.append(...items.map(copyLine));
  selection.setBaseAndExtent(list, 0, end, end.childNodes.length);
  document.execCommand('insertHTML', false, flat.outerHTML);
  const made = [...field!.children].find((child) => child.contains(selection.anchorNode));
  selection.selectAllChildren(made ?? field!);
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
