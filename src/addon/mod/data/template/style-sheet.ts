import type { AddonModDataStylePictures as Pictures } from '../data.records';

/** What the cleaner of HTML puts before the ids in a text. */
const OWN_NAME = 'user-content-';
/** A picture that stands in the style sheet itself. */
const EMBEDDED = /url\(\s*(?:"(data:image\/[^"\\\n]*)"|'(data:image\/[^'\\\n]*)'|(data:image\/[^\s"'()\\]*))\s*\)/gi;
/** Every other one may be a drawing that no browser would finish. */
const EMBEDDED_PHOTO = /^data:image\/(?:avif|bmp|gif|jpe?g|png|webp)[;,]/i;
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
/** As far as there are some thousand brackets: that many within each other break the browser down. */
const FEW_BRACKETS = /^(?:[^([{]*[([{]){0,4000}[^([{]*/;
/** In letters, for a rule within others. */
const LONGEST_SELECTOR = 1000;
/** Between selectors, and not within their brackets. */
const COMMA = /,(?![^(]*\))/;
/** So many rules may lie within each other. */
const DEEPEST = 20;
/** In letters, without its pictures. A value may have any number of parts, each of which is drawn. */
const LONGEST_VALUE = 300;

type Owner = Pick<CSSGroupingRule, 'cssRules' | 'insertRule'>;

/** Addresses of the pictures that the style sheet names. Photos that stand in it have none. */
export function findPictures(css: string): string[] {
  const { rules, embedded } = readRules(css);
  const values = listStyles(rules).flatMap((style) => Array.from(style, (name) => style.getPropertyValue(name)));
  const addresses = values.flatMap(listPictures).map((address) => embedded.get(address) ?? address);
  return [...new Set(addresses)].filter((address) => !EMBEDDED_PHOTO.test(address));
}

/**
 * Makes the style sheet anew of what is known to be good in the given one, for what lies within the box only. Pictures
 * that are not among the given ones are never loaded: a rule may hold for some readers only, and would tell a server about
 * them.
 */
export function addStyles(sheet: CSSStyleSheet, box: string, css: string, pictures: Pictures): void {
  const { rules, embedded } = readRules(css);
  const shown = [...embedded].filter(([, address]) => EMBEDDED_PHOTO.test(address) || pictures.has(address));
  copyRules(rules, addRule(sheet, box)!, new Map([...pictures, ...shown]));
}

/** Embedded pictures get short names first, so that only rules count for the length. */
function readRules(css: string): { readonly rules: CSSRuleList; readonly embedded: Pictures } {
  const embedded = new Map<string, string>();
  const short = css.replace(EMBEDDED, (_, ...addresses: string[]) => {
    const name = `embedded:${embedded.size}`;
    embedded.set(name, addresses.find(Boolean)!.replaceAll('"', '%22'));
    return `url(${name})`;
  });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(FEW_BRACKETS.exec(short.slice(0, LONGEST_SHEET))![0]);
  return { rules: isDeep(sheet) ? new CSSStyleSheet().cssRules : sheet.cssRules, embedded };
}

function isDeep(sheet: CSSStyleSheet): boolean {
  let level: readonly object[] = [sheet];
  for (let depth = 0; level.length && depth <= DEEPEST; depth++) {
    level = level.flatMap((owner) => [...((owner as Partial<Owner>).cssRules ?? [])]);
  }
  return level.length > 0;
}

function listStyles(rules: CSSRuleList): CSSStyleDeclaration[] {
  return [...rules].flatMap((rule) => [
    ...(isStyled(rule) ? [rule.style] : []),
    ...(rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule ? listStyles(rule.cssRules) : []),
  ]);
}

/** What follows a rule within another one, or stands in a group there, is a rule without a selector. */
function isStyled(rule: CSSRule): rule is CSSStyleRule | CSSNestedDeclarations {
  return 'style' in rule && !rule.cssText.startsWith('@');
}

/** @param parents the selectors of the rule around them */
function copyRules(rules: Iterable<CSSRule>, owner: Owner, pictures: Pictures, parents?: readonly string[]): void {
  for (const rule of rules) {
    if (rule instanceof CSSMediaRule) {
      copyRules(rule.cssRules, addRule(owner, `@media ${rule.media.mediaText}`)!, pictures, parents);
    } else if (rule instanceof CSSSupportsRule && CSS.supports(rule.conditionText)) {
      copyRules(rule.cssRules, owner, pictures, parents);
    } else if (isStyled(rule)) {
      copyRule(rule, owner, pictures, parents);
    }
  }
}

function copyRule(
  rule: CSSStyleRule | CSSNestedDeclarations,
  owner: Owner,
  pictures: Pictures,
  parents?: readonly string[],
): void {
  const { selectorText = '&', cssRules = [] } = rule as Partial<CSSStyleRule>;
  const selectors = parents ? writeOut(selectorText, parents) : selectorText.split(COMMA);
  const written = selectors.join();
  // What is escaped in a name stays so.
  const selector = written.replace(/\\.|#/g, (part) => (part === '#' ? part + OWN_NAME : part));
  const copy = FORBIDDEN_SELECTOR.test(written) ? undefined : addRule<CSSStyleRule>(owner, selector);
  if (copy) {
    copyStyles(rule.style, copy.style, pictures);
    copyRules(cssRules, owner, pictures, selectors);
  }
}

/**
 * The selectors with those around them in the place of "&". Browsers would try each element around another one for each rule
 * around a rule, which takes minutes, and ":not(&)" would lead out of the box.
 */
function writeOut(selectorText: string, parents: readonly string[]): readonly string[] {
  if (selectorText.length * parents.join().length > LONGEST_SELECTOR) {
    return [];
  }
  const own = selectorText.split(COMMA).map((part) => (part.includes('&') ? part : `& ${part}`));
  return parents.flatMap((parent) => own.map((part) => part.replaceAll('&', parent)));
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
