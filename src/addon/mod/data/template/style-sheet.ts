/** What the cleaner of HTML puts before the ids in a text. */
const OWN_NAME = 'user-content-';
const PICTURE = /url\("(https?:[^"]+)"\)/g;

/**
 * The style sheet for what lies within the prefix only. The browser reads it, which leaves out what it does not know, and
 * `@import`. What cannot stand within a rule, such as fonts, has no effect.
 */
export function prefixCSS(css: string, prefix: string): string {
  if (!css) {
    return '';
  }
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  keepWithin(sheet.cssRules);
  return `${prefix} {\n${[...sheet.cssRules].map(({ cssText }) => cssText).join('\n')}\n}`;
}

/** Addresses of the pictures that it names. */
export function findPictures(css: string): string[] {
  return [...new Set([...css.matchAll(PICTURE)].map(([, address]) => address))];
}

function keepWithin(rules: CSSRuleList): void {
  for (const rule of rules as Iterable<Partial<CSSStyleRule>>) {
    if (rule.selectorText) {
      // A selector with "&" could name the whole page.
      rule.selectorText = rule.selectorText.replaceAll('&', ':root').replace(/#(?=[\w\\-])/g, `#${OWN_NAME}`);
    }
    if (rule.cssRules) {
      keepWithin(rule.cssRules);
    }
  }
}
