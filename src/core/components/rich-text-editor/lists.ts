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
  const line = [...field.children].find((child) => child.contains(selection.anchorNode));
  const items = findItems(field, command);
  if (selection.isCollapsed && line?.matches(TEXT_BLOCKS) && !line.textContent && !line.querySelector(CONTENTS)) {
    // Browsers begin a list within the paragraph, and put the lines that are pasted there beside it.
    selection.selectAllChildren(line);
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

function findItems(field: Element, command: string): Element[] {
  const items = document.queryCommandState(command) ? [...field.querySelectorAll('li')] : [];
  return items.filter((item) => getSelection()!.containsNode(item, true));
}
