import { parseHtml } from '@core/services/parse-html';

/** Browsers write it as it stands. */
const PLAIN_TEXT = /^[^<>&\r\u00a0]*$/;
const inert = document.implementation.createHTMLDocument();
const TAG_OR_TEXT = /<[a-z/!](?:"[^"]*"|'[^']*'|[^'"<>])*>|[^<]+|</gi;

/** How a text writes its tags and words, by the way in which browsers write them: `<br />` by `<br>`. */
export type Spelling = ReadonlyMap<string, readonly string[]>;

export function findSpelling(html: string): Spelling {
  const usual = new Map<string, string>();
  const spelling = new Map<string, string[]>();
  for (const part of html.match(TAG_OR_TEXT) ?? []) {
    const key = usual.get(part) ?? readAlone(part);
    usual.set(part, key);
    const ways = spelling.get(key) ?? [];
    spelling.set(key, ways);
    ways.push(part);
  }
  return spelling;
}

function readAlone(part: string): string {
  if (part.startsWith('</')) {
    return part.toLowerCase();
  }
  if (PLAIN_TEXT.test(part)) {
    return part;
  }
  // In it even a cell may stand without a table.
  const template = inert.createElement('template');
  template.innerHTML = part;
  const [usual = part, end] = template.innerHTML.match(TAG_OR_TEXT) ?? [];
  // In a drawing one tag can stand for two.
  return end && part.endsWith('/>') ? part : usual;
}

/** Writes in that way what the browser has written in its own. */
export function spell(html: string, spelling: Spelling): string {
  const used = new Map<string, number>();
  const spelled = html.replace(TAG_OR_TEXT, (part) => {
    const ways = spelling.get(part) ?? [part];
    const count = used.get(part) ?? 0;
    used.set(part, count + 1);
    return ways[count] ?? ways.at(-1)!;
  });
  // Tags that the site left out, for instance, stand there now.
  return parseHtml(spelled).innerHTML === html ? spelled : html;
}
