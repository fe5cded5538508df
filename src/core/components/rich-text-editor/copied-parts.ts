import { parseHtml } from '@core/services/parse-html';
import { ANY_BLOCK, LINES } from './blanks';
import { selectWhole } from './caret';
import { CLOSED_PLACE } from './field-markup';
import { findLine } from './join-lines';
import { replaceWords } from './lines';

/** Of a formula beside which no word is selected, browsers copy only the letters, and of a film its buttons. */
export function copyParts(field: Element, event: ClipboardEvent | DragEvent): void {
  const data = event instanceof DragEvent ? event.dataTransfer : event.clipboardData;
  const selected = selectWhole(getSelection()!.getRangeAt(0));
  const hasClosed = [...field.querySelectorAll(CLOSED_PLACE)].some((part) => selected.intersectsNode(part));
  if (!data || !hasClosed || !selected.intersectsNode(event.target as Node)) {
    return;
  }
  data.setData('text/html', writeRange(selected));
  data.setData('text/plain', getSelection()!.toString());
  if (event instanceof DragEvent) {
    return;
  }
  event.preventDefault();
  const deletion = new InputEvent('beforeinput', { inputType: 'deleteByCut', cancelable: true });
  if (event.type === 'cut' && field.dispatchEvent(deletion)) {
    document.execCommand('delete');
  }
}

/** With the formats and the list or table around it. */
function writeRange(range: Range): string {
  const { commonAncestorContainer: common } = range;
  const copy = document.createElement('div');
  copy.append(range.cloneContents());
  for (let outer = common instanceof Element ? common : common.parentElement!; !outer.matches(LINES); ) {
    const around = outer.cloneNode() as Element;
    around.append(...copy.childNodes);
    copy.append(around);
    outer = outer.parentElement!;
  }
  return copy.innerHTML;
}

/** Browsers put a formula out of the line into which it is pasted, or open it. */
export function insertMarkup(field: Element, html: string): void {
  const { startContainer, endContainer, collapsed } = getSelection()!.getRangeAt(0);
  const line = findLine(startContainer);
  const isBesideClosed = !collapsed && line === findLine(endContainer) && !!line.querySelector(CLOSED_PLACE);
  const inserted = parseHtml(html);
  const isWords = !inserted.querySelector(ANY_BLOCK);
  if (isWords && (isBesideClosed || inserted.querySelector(CLOSED_PLACE))) {
    replaceWords(field, html);
    return;
  }
  if (isBesideClosed) {
    // WebKit tells of what is inserted as if it were typed, and `joinLines` would write no more than the words of it.
    replaceWords(field, '');
  }
  document.execCommand('insertHTML', false, html);
}
