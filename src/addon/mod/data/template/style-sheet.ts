/** What the cleaner of HTML puts before the ids in a text. */
const OWN_NAME = 'user-content-';
const PICTURE = /url\("(https?:[^"]+)"\)/g;

/**
 * The style sheet for what lies within the prefix only. The browser reads it, which leaves out what it does not know, and
 * `@import`. What cannot stand within a rule, such as fonts, has no effect. Rules that ask for attributes go: addresses in
 * the page hold the key to the reader's files, and a picture that shows for its first letters only would tell them.
 */
export function prefixCSS(css: string, prefix: string): string {
  if (!css) {
    return '';
  }
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  keepWithin(sheet);
  return `${prefix} {\n${[...sheet.cssRules].map(({ cssText }) => cssText).join('\n')}\n}`;
}

/** Addresses of the pictures that it names. */
export function findPictures(css: string): string[] {
  return [...new Set([...css.matchAll(PICTURE)].map(([, address]) => address))];
}

function keepWithin(owner: Pick<CSSGroupingRule, 'cssRules' | 'deleteRule'>): void {
  // From the end, since those after one that goes move up.
  for (let index = owner.cssRules.length - 1; index >= 0; index--) {
    const rule = owner.cssRules[index] as CSSStyleRule;
    if (rule.selectorText?.includes('[') || rule.cssText.startsWith('@scope')) {
      owner.deleteRule(index);
      continue;
    }
    if (rule.selectorText) {
      // A selector with "&" could name the whole page.
      rule.selectorText = rule.selectorText.replaceAll('&', ':root').replace(/#(?=[\w\\-])/g, `#${OWN_NAME}`);
    }
    if (rule.cssRules) {
      keepWithin(rule);
    }
  }
}
