/** Elements. Good drawings have some thousands; a hundred thousand keep the browser busy for a second. */
const MOST_DRAWN = 50_000;
/** Of a page that stands in a drawing, such as the labels of a diagram. */
const DEEPEST_PAGE = 10;
const LONGEST_PAGE = 20_000;

const NAMES = /#([^\s"'(),;<>]+)/g;
/** Without the "@" and the lines before them, with which no selector begins. */
const RULES = /([^{}@;]+)\{([^{}]*)\}/g;
/** Attributes in which an escaped letter may be one of a name. */
const STYLED = /^(?:clip-path|fill|filter|marker|mask|stroke|style)/;

type Parts = ReadonlyMap<Element, readonly Element[]>;

/**
 * Whether a browser is soon done with it. In a small file a part can stand for ten others, and each of these for ten more:
 * the whole app would stand still while it shows.
 */
export function isLightDrawing(svg: string): boolean {
  try {
    return isSoonDrawn(svg);
  } catch {
    // Nobody draws parts that stand for others thousands of times over.
    return false;
  }
}

function isSoonDrawn(svg: string): boolean {
  const drawing = new DOMParser().parseFromString(svg, 'image/svg+xml');
  const elements = [...drawing.querySelectorAll('*')];
  const isReadable = !/data:image\/svg/i.test(svg) && !elements.some(hidesNames);
  return (
    isReadable &&
    ![...drawing.querySelectorAll('foreignObject')].some(isHeavyPage) &&
    countDrawn(drawing.documentElement, findParts(drawing, elements)) <= MOST_DRAWN
  );
}

function hidesNames({ localName, textContent, attributes }: Element): boolean {
  const isStyled = ({ name, value }: Attr) => STYLED.test(name) && value.includes('\\');
  return (localName === 'style' && textContent.includes('\\')) || Array.from(attributes).some(isStyled);
}

function isHeavyPage(page: Element): boolean {
  return page.textContent.length > LONGEST_PAGE || !!page.querySelector('* > '.repeat(DEEPEST_PAGE) + '*');
}

/** What each element names, by itself or in the style sheet, is drawn with it. */
function findParts(drawing: Document, elements: readonly Element[]): Parts {
  const find = (text: string) =>
    Array.from(text.matchAll(NAMES), ([, name]) => drawing.getElementById(decode(name))).filter(
      (part) => part !== null,
    );
  const parts = new Map(
    elements.map((element) => [element, Array.from(element.attributes).flatMap(({ value }) => find(value))]),
  );
  for (const { textContent } of drawing.querySelectorAll('style')) {
    for (const [, selector, looks] of textContent.matchAll(RULES)) {
      const named = find(looks);
      if (named.length) {
        drawing.querySelectorAll(selector).forEach((element) => parts.get(element)!.push(...named));
      }
    }
  }
  return parts;
}

function countDrawn(element: Element, parts: Parts, counts = new Map<Element, number>()): number {
  const known = counts.get(element);
  if (known !== undefined) {
    return known;
  }
  // Browsers leave out what would stand for itself.
  counts.set(element, 0);
  const all = [...element.children, ...parts.get(element)!];
  const count = all.reduce((sum, part) => sum + countDrawn(part, parts, counts), 1);
  counts.set(element, count);
  return count;
}

function decode(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
