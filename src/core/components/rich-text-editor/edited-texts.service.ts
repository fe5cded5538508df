import { Injectable, inject } from '@angular/core';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { releaseFrame } from '@core/services/held-frames';
import { SOURCE_MARK, cleanEditedHtml } from '@core/services/html-cleaner';
import { parseHtml } from '@core/services/parse-html';
import { hasLocalAddress } from '@platform/files/local-address';
import { dropBlanks, restoreBlanks } from './blanks';
import { CLOSED, CLOSED_PLACE, addParagraphs, closeParts, freeBlocks, nameDirections } from './field-markup';
import { makeLists, tidyPasted } from './pasted-html';

interface Source {
  /** As the site wrote it. */
  readonly node: Element | Comment;
  /** As the editor got it. */
  readonly shown: HTMLElement;
}

const MARKED = `[${SOURCE_MARK}]`;
const STYLES_OF_COMMANDS = ['font-style', 'font-weight'];

/**
 * The way of a text into an editor and back. The editor shows it cleaned, and what the user leaves alone returns to the
 * site as it came. One list for all editors: users copy from one into the other.
 */
@Injectable({ providedIn: 'root' })
export class CoreEditedTexts {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly sources = new Map<string, Source>();
  /** Nobody else can put marks on the clipboard that lead to these sources. */
  private readonly secret = crypto.randomUUID();
  private count = 0;

  /** The text for the field. */
  show(html: string): string {
    const text = parseHtml(html);
    const nodes = listNodes(text);
    const marks = nodes.map(() => `${this.secret} ${this.count++}`);
    const copy = text.cloneNode(true) as HTMLElement;
    const copies = listNodes(copy);
    dropBlanks(copy);
    copies.forEach((node, index) => node instanceof Element && node.setAttribute(SOURCE_MARK, marks[index]));
    copy.querySelectorAll('details, summary').forEach(unfold);

    let cleaned = cleanEditedHtml(copy.innerHTML);
    let shown = findMarked(cleaned);
    if (shown.size < marks.length) {
      copies.forEach((node, index) => !shown.has(marks[index]) && substitute(node, marks[index]));
      cleaned = cleanEditedHtml(copy.innerHTML);
      shown = findMarked(cleaned);
    }
    nodes.forEach((node, index) => {
      const element = shown.get(marks[index]);
      if (element) {
        this.sources.set(marks[index], { node, shown: element });
      }
    });
    return closeParts(cleaned);
  }

  /** The text for the site. It is made from a copy: browsers undo nothing more in a field that code has changed. */
  read(field: Element, mayHaveLooseWords = false): string {
    const copy = document.implementation.createHTMLDocument().importNode(field, true);
    freeBlocks(copy);
    if (!mayHaveLooseWords) {
      addParagraphs(copy);
    }
    nameDirections(copy);
    // The places of formulas get styles from commands.
    copy
      .querySelectorAll(`span:not([style], ${MARKED}), ${CLOSED_PLACE}`)
      .forEach((span) => span.replaceWith(...span.childNodes));
    this.restore(copy);
    return copy.innerHTML;
  }

  /**
   * Browsers write the looks that a text had before into it when it is joined to a paragraph or pasted there. Nothing but
   * styles changes, so that the field can still undo it.
   */
  dropLeftStyles(field: Element): void {
    for (const element of field.querySelectorAll<HTMLElement>('[style]')) {
      const { style } = element;
      const own = this.sources.get(readMark(element))?.shown.style;
      const isLeft = (name: string) =>
        !own?.getPropertyValue(name) &&
        !(STYLES_OF_COMMANDS.includes(name) && /^(normal|bold)$/.test(style.getPropertyValue(name)));
      [...style].filter(isLeft).forEach((name) => style.removeProperty(name));
      if (element.matches('[style=""]')) {
        element.removeAttribute('style');
      }
    }
  }

  /** What was copied, here or in another program, as a text for the site. Its pictures are those of `findPictures`. */
  async readPasted(html: string, pictures: readonly string[]): Promise<string> {
    const text = parseHtml(await this.filepool.nameAtSite(cleanEditedHtml(makeLists(html))));
    // They are held in the app only.
    text.querySelectorAll('iframe').forEach(releaseFrame);
    this.recognize(text);
    tidyPasted(text);
    this.replaceLost(text, pictures);
    text.querySelectorAll('p:empty').forEach((paragraph) => paragraph.remove());
    this.restore(text);
    return text.innerHTML.trim();
  }

  /** Browsers copy an element with all the styles that it has from the page. Those from an editor get their own again. */
  private recognize(text: Element): void {
    for (const element of text.querySelectorAll(MARKED)) {
      const shown = this.sources.get(readMark(element))?.shown.cloneNode() as Element | undefined;
      shown?.append(...element.childNodes);
      element.removeAttribute(SOURCE_MARK);
      element.replaceWith(shown ?? element);
    }
  }

  /** An address that only this device can open is of no use to others. */
  private replaceLost(text: Element, pictures: readonly string[]): void {
    for (const element of text.querySelectorAll(`:not(${MARKED})`)) {
      const own = [...element.attributes].filter(({ value }) => hasLocalAddress(value));
      own.forEach(({ name }) => element.removeAttribute(name));
    }
    const images = [...text.querySelectorAll(`img:is(:not([src]), [src='']):not(${MARKED})`)];
    const media = [...text.querySelectorAll(`:is(audio, video):not([src], :has(source[src]), ${MARKED})`)];
    const areHere = images.length === pictures.length;
    if (areHere) {
      images.forEach((image, index) => image.setAttribute('src', pictures[index]));
    }
    const lost = areHere ? media : [...images, ...media];
    if (lost.length) {
      lost.forEach((element) => element.remove());
      this.domUtils.showToast('core.editor.picturelost', true);
    }
  }

  private restore(text: Element): void {
    const restored = new Set<string>();
    for (const element of text.querySelectorAll<HTMLElement>(MARKED)) {
      const mark = readMark(element);
      const source = this.sources.get(mark);
      const isFurther = restored.has(mark);
      restored.add(mark);
      element.removeAttribute(SOURCE_MARK);
      if (source && !isFurther) {
        restoreBlanks(element, source.node);
      }
      // The browser's commands replace some elements by others.
      if (source && source.shown.tagName === element.tagName) {
        element.replaceWith(toSource(element, source, isFurther));
      }
    }
  }
}

function listNodes(text: Element): (Element | Comment)[] {
  const nodes = document.createTreeWalker(text, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_COMMENT, (node) =>
    node.parentElement!.closest(CLOSED) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT,
  );
  const found = [];
  while (nodes.nextNode()) {
    found.push(nodes.currentNode as Element | Comment);
  }
  return found;
}

function findMarked(html: string): Map<string, HTMLElement> {
  const elements = parseHtml(html).querySelectorAll<HTMLElement>(MARKED);
  return new Map(Array.from(elements, (element) => [readMark(element), element]));
}

function readMark(element: Element): string {
  return element.getAttribute(SOURCE_MARK)!;
}

/** Words that nobody sees would go with the line before them, and WebKit takes away all that stand there in no paragraph. */
function unfold(part: Element): void {
  const block = part.ownerDocument.createElement('div');
  block.setAttribute(SOURCE_MARK, readMark(part));
  block.append(...part.childNodes);
  part.replaceWith(block);
}

/** Keeps the place of what the cleaner leaves out. */
function substitute(node: Element | Comment, mark: string): void {
  const keeper = node.ownerDocument.createElement('span');
  keeper.setAttribute(SOURCE_MARK, mark);
  if (node instanceof Element && cleanEditedHtml(node.outerHTML)) {
    keeper.append(...node.childNodes);
  } else {
    keeper.hidden = true;
  }
  node.replaceWith(keeper);
}

/** The site's own element with what the user has changed. */
function toSource(element: HTMLElement, { node, shown }: Source, isFurther: boolean): Node {
  if (!(node instanceof HTMLElement) || node.matches(CLOSED) || (shown.hidden && !node.hidden)) {
    return node.cloneNode(true);
  }
  const own = node.cloneNode() as HTMLElement;
  own.append(...element.childNodes);
  const { cssText } = element.style;
  if (!cssText && shown.style.cssText) {
    own.removeAttribute('style');
  } else if (cssText !== shown.style.cssText) {
    own.setAttribute('style', cssText);
  }
  // Other words can be in another script.
  const hasTurned = (element.dir === 'rtl') !== (node.dir === 'rtl');
  if (hasTurned && node.dir !== 'auto' && element.textContent !== node.textContent) {
    own.dir = element.dir || 'ltr';
  }
  // The second half of a paragraph or list gets all that the first one has.
  if (isFurther) {
    ['id', 'start'].forEach((name) => own.removeAttribute(name));
  }
  return own;
}
