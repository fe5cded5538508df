import type { AddonModDataStyles } from '../data.records';

/** What the cleaner of HTML puts before the ids in a text. */
const OWN_NAME = 'user-content-';
/** As browsers write it. An address in which they had to escape something is that of no file. */
const PICTURE = /url\("([^"\\]*)"\)/g;
const STRING = /"(?:[^"\\]|\\.)*"/gs;

/** How entries look, and where they lie in their box: names of properties, or the first words of several. */
const PROPERTIES = new Set(
  [
    'align aspect background border bottom box caption clear color column-gap content counter cursor direction display',
    'empty flex float font gap grid height hyphens justify left letter line list margin max min object opacity order',
    'outline overflow padding place position quotes right rotate row scale tab table text top transform transition',
    'translate unicode vertical visibility white width word z -webkit-box-orient -webkit-line-clamp',
  ].flatMap((names) => names.split(' ')),
);
/** None of them loads anything, or reads what stands in the page. */
const FUNCTIONS = new RegExp(
  `^(?:${[
    'calc|clamp|max|min|counters?|fit-content|minmax|repeat|cubic-bezier|steps',
    '(?:rgb|hsl)a?|hwb|(?:ok)?(?:lab|lch)|color(?:-mix)?|(?:repeating-)?(?:conic|linear|radial)-gradient',
    'matrix(?:3d)?|perspective|(?:rotate|scale|skew|translate)(?:3d|[xyz])?',
  ].join('|')})$`,
  'i',
);
/**
 * Rules that ask for attributes would read addresses, which hold the reader's key. "&" may lead out of the box, and the
 * others look through all elements for each one.
 */
const FORBIDDEN_SELECTOR = /[[&~]|:has\(/;
/** In letters. Browsers need minutes for a hundred thousand rules. */
const LONGEST_SHEET = 50_000;
/** In letters, without its pictures. A value may have any number of parts, each of which is drawn. */
const LONGEST_VALUE = 300;

type Owner = Pick<CSSGroupingRule, 'cssRules' | 'insertRule'>;
type Pictures = AddonModDataStyles['pictures'];

/** Addresses of the pictures that the style sheet names. */
export function findPictures(css: string): string[] {
  const values = listStyles(readRules(css)).flatMap((style) =>
    Array.from(style, (name) => style.getPropertyValue(name)),
  );
  return [...new Set(values.flatMap(listPictures))];
}

/**
 * Makes the style sheet anew of what is known to be good in the given one, for what lies within the box only. Pictures
 * that are not among the given ones are never loaded: a rule may hold for some readers only, and would tell a server about
 * them.
 */
export function addStyles(sheet: CSSStyleSheet, box: string, { css, pictures }: AddonModDataStyles): void {
  copyRules(readRules(css), addRule(sheet, box)!, pictures);
}

function readRules(css: string): CSSRuleList {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css.slice(0, LONGEST_SHEET));
  return sheet.cssRules;
}

function listStyles(rules: CSSRuleList): CSSStyleDeclaration[] {
  return [...rules].flatMap((rule) =>
    rule instanceof CSSStyleRule ? rule.style : rule instanceof CSSGroupingRule ? listStyles(rule.cssRules) : [],
  );
}

function copyRules(rules: CSSRuleList, owner: Owner, pictures: Pictures): void {
  for (const rule of rules) {
    if (rule instanceof CSSMediaRule) {
      copyRules(rule.cssRules, addRule(owner, `@media ${rule.media.mediaText}`)!, pictures);
    } else if (rule instanceof CSSSupportsRule && CSS.supports(rule.conditionText)) {
      copyRules(rule.cssRules, owner, pictures);
    } else if (rule instanceof CSSStyleRule && !FORBIDDEN_SELECTOR.test(rule.selectorText)) {
      // What is escaped in a name stays so.
      const selector = rule.selectorText.replace(/\\.|#/g, (part) => (part === '#' ? part + OWN_NAME : part));
      const copy = addRule<CSSStyleRule>(owner, selector);
      if (copy) {
        copyStyles(rule.style, copy.style, pictures);
      }
    }
  }
}

/** The browser takes one rule, whatever the text holds, and none with a selector that needs more of its old sheet. */
function addRule<Rule extends Owner>(owner: Owner, prelude: string): Rule | undefined {
  try {
    return owner.cssRules[owner.insertRule(`${prelude} {}`, owner.cssRules.length)] as unknown as Rule;
  } catch {
    return undefined;
  }
}

function copyStyles(from: CSSStyleDeclaration, to: CSSStyleDeclaration, pictures: Pictures): void {
  for (const name of Array.from(from)) {
    const value = from.getPropertyValue(name);
    const isKnown = PROPERTIES.has(name) || PROPERTIES.has(name.split('-')[0]);
    if (isKnown && isGood(value) && listPictures(value).every((one) => pictures.has(one))) {
      const shown = value.replace(PICTURE, (_, address: string) => `url("${pictures.get(address)}")`);
      to.setProperty(name, shown, from.getPropertyPriority(name));
    }
  }
}

function isGood(value: string): boolean {
  const words = value.replace(PICTURE, '').replace(STRING, '');
  const isShort = words.length < LONGEST_VALUE;
  return isShort && !words.includes('\\') && (words.match(/[\w-]+(?=\()/g) ?? []).every((name) => FUNCTIONS.test(name));
}

function listPictures(value: string): string[] {
  return [...value.matchAll(PICTURE)].map(([, address]) => address);
}
