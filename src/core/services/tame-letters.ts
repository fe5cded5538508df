/** What joins the letter before it, or does not show at all. */
const JOINING = String.raw`[\p{M}\p{Default_Ignorable_Code_Point}\p{Emoji_Modifier}]`;
/**
 * What follows twenty of them, also when tags stand between: no script and no emoji needs more, and browsers need minutes
 * for a hundred thousand. In parts, since one long match takes long. Only such a letter looks back, which takes long, too.
 */
const ENDLESS = new RegExp(`(?=${JOINING})(?<=(?:${JOINING}(?:<[^<>]*>)*){20})${JOINING}{1,1000}`, 'gu');
/** They write each letter against its own direction. */
const AGAINST = /[\u202d\u202e]/g;

/** As many units as twenty letters can have. */
const LOOK_BACK = 40;

/** A text, with its markup if it has any, without letters that keep the browser busy for minutes or show as other ones. */
export function tameLetters(text: string): string {
  return text.replace(ENDLESS, '').replace(AGAINST, '');
}

/** The same for nodes, which stay what they are. */
export function tameTexts(text: Node): void {
  const nodes = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
  let before = '';
  while (nodes.nextNode()) {
    const node = nodes.currentNode as Text;
    const tamed = tameLetters(before + node.data).slice(before.length);
    if (tamed !== node.data) {
      node.data = tamed;
    }
    before = (before + tamed).slice(-LOOK_BACK);
  }
}
