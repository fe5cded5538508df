import { SOURCE_MARK } from '@core/services/html-cleaner';
import { ANY_BLOCK, LINES } from './blanks';
import { CLOSED_PLACE, keepClosed } from './field-markup';
import { isPart, listParts, replaceChanged } from './replace-lines';

/** By the commands that switch them on and off. */
export const LISTS: Readonly<Record<string, string>> = { insertUnorderedList: 'ul', insertOrderedList: 'ol' };

/** One text each, whose lines are parted by breaks. */
const TEXTS = 'h1, h2, h3, h4, h5, h6, p, pre';
const CELLS = 'td, th';
const ITEM = ':is(ol, ul) > li';
const KEPT_ATTRIBUTES = ['class', 'dir', 'style', SOURCE_MARK];

/** Its words, pictures and the break at its end. They stay the same while the elements around them change. */
type Line = readonly ChildNode[];
type Place = readonly [part: ChildNode, offset: number];

/** Makes paragraphs or headings of the selected lines, also of those in a list. Beside other lines, lists stay. */
export function formatLines(field: Element, tag: string): void {
  changeLines(field, (lines) => {
    const others = lines.filter(([part]) => !findItem(part));
    for (const text of joinBreaks(others.length ? others : lines)) {
      const block = wrapLine(text);
      leaveLists(block);
      rename(block, tag);
    }
  });
}

/** Makes a list of the selected lines, or lines of a list. */
export function toggleList(field: Element, tag: string): void {
  changeLines(field, (lines) => {
    if (lines.every(([part]) => findItem(part)?.parentElement!.matches(tag))) {
      joinBreaks(lines).forEach((text) => leaveLists(wrapLine(text)));
    } else {
      lines.forEach((line) => joinLists(listLine(line, tag)));
    }
  });
}

/** Puts what has no lines of its own in the place of what is selected within one line. */
export function replaceWords(field: Element, html: string): void {
  changeText(field, (copy, ends) => {
    const range = copy.ownerDocument.createRange();
    selectPlaces(range, ends);
    const block = findBlock(range.startContainer);
    range.deleteContents();
    range.insertNode(range.createContextualFragment(html));
    range.collapse(false);
    listParts(block)
      .filter((part) => isText(part) && !part.length)
      .forEach((part) => part.remove());
    const parts = listParts(block).filter((part) => part !== block);
    const next = parts.findIndex((part) => range.comparePoint(part, 0) >= 0);
    if (!parts.length) {
      block.replaceChildren(copy.ownerDocument.createElement('br'));
      range.setStart(block, 0);
      range.collapse(true);
    } else if (!html) {
      keepBlanks(parts.at(next < 0 ? -1 : next - 1), parts[next]);
    }
    return findEnds(range);
  });
}

/** Nobody would see them at the border of a line, or beside each other. */
function keepBlanks(before?: ChildNode, behind?: ChildNode): void {
  if (before instanceof Text) {
    before.data = before.data.replace(/[\t\n\r ]$/, '\u00a0');
  }
  if (behind instanceof Text) {
    behind.data = behind.data.replace(/^[\t\n\r ]/, '\u00a0');
  }
}

/** Firefox takes an item for empty when nobody can write in what it holds, and leaves the list. */
export function splitItem(field: Element): void {
  changeText(field, (copy, ends) => {
    const behind = copy.ownerDocument.createRange();
    selectPlaces(behind, ends);
    const item = findItem(behind.startContainer)!;
    behind.setEnd(item, item.childNodes.length);
    const half = item.cloneNode() as Element;
    half.append(behind.extractContents());
    item.after(half);
    // Firefox itself would put one behind a formula.
    [item, half].forEach((one) => one.append(copy.ownerDocument.createElement('br')));
    return [findPart(half, 0), findPart(half, 0)];
  });
}

/** Joins the selected end of a line that has no element of its own to the line where the selection begins. */
export function joinLooseLine(field: Element, closeGap: (gap: Range, last: Element) => Range): void {
  changeText(field, (copy, ends) => {
    const [, [end]] = ends;
    const last = wrapLine(listLines(copy).find((line) => line.includes(end))!);
    const gap = copy.ownerDocument.createRange();
    selectPlaces(gap, ends);
    return findEnds(closeGap(gap, last));
  });
}

function changeLines(field: Element, change: (lines: readonly Line[]) => void): void {
  changeText(field, (copy, places) => {
    const ends = places.map(openLine);
    const lines = listLines(copy);
    const [first, last] = ends.map(([part]) => lines.findIndex((line) => line.includes(part)));
    const [, [end, offset]] = ends;
    // After a triple click the selection ends where the next line begins.
    const isBefore = first < last && !offset && end === lines[last][0] && end.nodeName !== 'BR';
    change(lines.slice(first, isBefore ? last : last + 1).filter(isShown));
    return ends;
  });
}

/**
 * Browsers double or lose words when they change the kind of lines, or put a formula into one. So the text is changed in a
 * copy, and what differs then is inserted in one step. `change` answers what is selected there afterwards.
 */
function changeText(field: Element, change: (copy: Element, ends: readonly Place[]) => readonly Place[]): void {
  const selected = getSelection()!.getRangeAt(0);
  const { commonAncestorContainer: outer } = selected;
  const text = (outer instanceof Element ? outer : outer.parentElement!).closest(`:is(${CELLS}):not(:empty)`) ?? field;
  const copy = document.implementation.createHTMLDocument().importNode(text, true);
  const range = copy.ownerDocument.createRange();
  selectPlaces(
    range,
    change(
      copy,
      findEnds(selected).map((place) => findSame(place, text, copy)),
    ),
  );
  replaceChanged(text, copy);
  keepClosed(text);
  selectPlaces(
    selected,
    findEnds(range).map((place) => findSame(place, copy, text)),
  );
  getSelection()!.removeAllRanges();
  getSelection()!.addRange(selected);
}

function listLines(text: Element): ChildNode[][] {
  return groupParts(text, (before) => before.nodeName !== 'BR');
}

/** Those of one block that belong together. */
function groupParts(text: Element, isWithNext: (part: ChildNode, next: ChildNode) => boolean): ChildNode[][] {
  const groups: ChildNode[][] = [];
  for (const part of listParts(text)) {
    const before = groups.at(-1)?.at(-1);
    if (before && isWithNext(before, part) && findBlock(before) === findBlock(part)) {
      groups.at(-1)!.push(part);
    } else {
      groups.push([part]);
    }
  }
  return groups;
}

function isShown(line: Line): boolean {
  return line.some((part) =>
    part instanceof Element ? !part.matches(`${ANY_BLOCK}, [hidden]`) : /[^\t\n\r ]/.test(part.textContent!),
  );
}

function findEnds({ startContainer, startOffset, endContainer, endOffset }: Range): Place[] {
  return [findPart(startContainer, startOffset), findPart(endContainer, endOffset)];
}

/** What stands there. The break at the end of a line may go, so the place behind its words is one of theirs. */
function findPart(node: Node, offset: number): Place {
  const closed = (node instanceof Element ? node : node.parentElement!).closest(CLOSED_PLACE);
  if (closed || isPart(node)) {
    return [closed ?? (node as ChildNode), offset];
  }
  const next = node.childNodes[offset] as ChildNode | undefined;
  const before = node.childNodes[offset - 1] as ChildNode | undefined;
  return next && !(before && next.nodeName === 'BR' && before.nodeName !== 'BR')
    ? findPart(next, 0)
    : findPart(before!, before instanceof Text ? before.length : before!.childNodes.length || 1);
}

/** Nobody could write in an empty line without the break. */
function openLine([part, offset]: Place): Place {
  if (part instanceof Element && part.matches(LINES)) {
    part.replaceChildren(part.firstChild ?? part.ownerDocument.createElement('br'));
    return [part.firstChild!, 0];
  }
  return [part, offset];
}

/** The same place in a copy, which may have other elements around the words, and breaks that the browser added. */
function findSame([part, offset]: Place, text: Element, copy: Element): Place {
  const [from, to] = [text, copy].map((one) =>
    groupParts(one, (...parts) => parts.every(isText)).filter(([{ nodeName }]) => nodeName === part.nodeName),
  );
  const index = from.findIndex((words) => words.includes(part));
  const words = from[index].slice(0, from[index].indexOf(part));
  let left = words.reduce((sum, { textContent }) => sum + textContent!.length, offset);
  for (const other of to[index] ?? []) {
    if (!(other instanceof Text) || left <= other.length) {
      return [other, left];
    }
    left -= other.length;
  }
  return [listParts(copy).at(-1)!, offset];
}

function isText(part: Node): part is Text {
  return part instanceof Text;
}

function selectPlaces(range: Range, [start, end]: readonly Place[]): void {
  range.setStart(...toPoint(start));
  range.setEnd(...toPoint(end));
}

function toPoint([part, offset]: Place): [Node, number] {
  if (part instanceof Text) {
    return [part, Math.min(offset, part.length)];
  }
  const parent = part.parentNode!;
  return [parent, [...parent.childNodes].indexOf(part) + (offset && part.nodeName !== 'BR' ? 1 : 0)];
}

function findBlock(part: Node): Element {
  return (part instanceof Element ? part : part.parentElement!).closest(ANY_BLOCK)!;
}

function findItem(part: Node): Element | undefined {
  const item = findBlock(part).closest(`${ITEM}, ${CELLS}, caption`);
  return item?.matches(ITEM) ? item : undefined;
}

/** The lines of one text, together. */
function joinBreaks(lines: readonly Line[]): ChildNode[][] {
  const texts: ChildNode[][] = [];
  for (const line of lines) {
    const before = texts.at(-1)?.at(-1);
    if (before?.nodeName === 'BR' && findBlock(before) === findBlock(line[0])) {
      texts.at(-1)!.push(...line);
    } else {
      texts.push([...line]);
    }
  }
  return texts;
}

/** Gives it a block of its own. */
function wrapLine(line: Line): Element {
  const outer = findBlock(line[0]);
  const isText = outer.matches(TEXTS);
  const parts = isolate(line, isText ? outer.parentElement! : outer);
  let block = parts[0] as Element;
  if (!isText) {
    block = outer.ownerDocument.createElement('p');
    parts[0].before(block);
    block.append(...parts);
  }
  const last = line.at(-1)!;
  if (last.nodeName === 'BR' && last.previousSibling && last.previousSibling.nodeName !== 'BR') {
    last.remove();
  }
  return block;
}

function leaveLists(block: Element): void {
  for (let item = findItem(block); item; item = findItem(block)) {
    const list = item.parentElement!;
    const below = block.nextSibling;
    copyDirection(list, block);
    isolate([block], list.parentElement!)[0].replaceWith(block);
    if (below instanceof Element && below.matches('ol, ul')) {
      // They would stand below an item without words.
      const left = below.parentElement!;
      left.before(...below.childNodes);
      below.remove();
      if (!left.hasChildNodes()) {
        left.remove();
      }
    }
  }
}

function copyDirection(from: Element, to: Element): void {
  const direction = to.getAttribute('dir') ?? from.getAttribute('dir');
  if (direction) {
    to.setAttribute('dir', direction);
  }
}

function listLine(line: Line, tag: string): Element {
  const item = findItem(line[0]);
  if (item) {
    const list = item.parentElement!;
    return list.matches(tag) ? list : rename(isolate([item], list.parentElement!)[0] as Element, tag);
  }
  const block = wrapLine(line);
  const list = block.ownerDocument.createElement(tag);
  copyDirection(block, list);
  const made = block.ownerDocument.createElement('li');
  made.append(...block.childNodes);
  list.append(made);
  block.replaceWith(list);
  return list;
}

/** With those of the same kind beside it. */
function joinLists(list: Element): void {
  for (const [first, second] of [
    [list, list.nextSibling],
    [list.previousSibling, list],
  ]) {
    if (
      first instanceof Element &&
      second instanceof Element &&
      first.matches('ol, ul') &&
      first.tagName === second.tagName
    ) {
      first.append(...second.childNodes);
      second.remove();
    }
  }
}

/** Parts the elements around a line, up to the outer one. Answers what holds the line there. */
function isolate(line: Line, outer: Element): ChildNode[] {
  partBefore(line[0], outer);
  let next: Node = line.at(-1)!;
  while (next.parentNode !== outer && !next.nextSibling) {
    next = next.parentNode!;
  }
  if (next.parentNode !== outer) {
    partBefore(next.nextSibling!, outer);
  }
  const nodes = [...outer.childNodes];
  const [first, last] = [line[0], line.at(-1)!].map((part) => nodes.findIndex((node) => node.contains(part)));
  return nodes.slice(first, last + 1);
}

function partBefore(part: Node, outer: Element): void {
  for (let inner = part; inner.parentNode !== outer; inner = inner.parentNode!) {
    const parent = inner.parentNode as Element;
    const nodes = [...parent.childNodes];
    const before = nodes.slice(0, nodes.indexOf(inner as ChildNode));
    if (before.length) {
      const half = parent.cloneNode() as Element;
      half.append(...before);
      parent.before(half);
      parent.removeAttribute('start');
    }
  }
}

function rename(block: Element, tag: string): Element {
  if (block.matches(tag)) {
    return block;
  }
  const made = block.ownerDocument.createElement(tag);
  for (const name of KEPT_ATTRIBUTES.filter((name) => block.hasAttribute(name))) {
    made.setAttribute(name, block.getAttribute(name)!);
  }
  made.append(...block.childNodes);
  block.replaceWith(made);
  return made;
}
