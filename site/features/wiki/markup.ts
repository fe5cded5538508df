import { escapeHtml } from '../../escape-html';
import type { StoredSubwiki, StoredWikiPage } from './records';

const HEADING = /<h([1-6])\b[^>]*>(.*?)<\/h\1>/gs;
const LINK = /\[\[([^[\]<>]+)\]\]/g;
const ENTITIES: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' };

/** From the heading with that title to the next one that is not below it. */
function findSection(html: string, title: string): readonly [start: number, end: number] | undefined {
  const headings = [...html.matchAll(HEADING)];
  const place = headings.findIndex(([, , text]) => toText(text) === title);
  if (place < 0) {
    return undefined;
  }
  const [, level] = headings[place];
  const next = headings.slice(place + 1).find(([, other]) => other <= level);
  return [headings[place].index, next?.index ?? html.length];
}

/** One section, or all of the page without a title; nothing when there is no such section. */
export function readPart(html: string, section = ''): string | undefined {
  const place = section ? findSection(html, section) : ([0, html.length] as const);
  return place && html.slice(...place);
}

export function replacePart(html: string, section = '', content: string): string {
  const [start, end] = section ? findSection(html, section)! : [0, html.length];
  return html.slice(0, start) + content + html.slice(end);
}

/** The text for readers: names of pages lead there, or to the form that makes them, and each section to its form. */
export function showPage(
  address: string,
  { id, subwikiid, versions }: StoredWikiPage,
  { instance, groupid, userid }: StoredSubwiki,
  pages: readonly StoredWikiPage[],
): string {
  const place = `swid=${subwikiid}&wid=${instance}&group=${groupid}&uid=${userid}`;
  const link = (path: string, text: string) =>
    `<a href="${escapeHtml(`${address}/mod/wiki/${path}`)}">${escapeHtml(text)}</a>`;
  return versions
    .at(-1)!
    .content.replace(HEADING, (heading, level: string, text: string) => {
      const edit = link(`edit.php?pageid=${id}&section=${encodeURIComponent(toText(text))}`, 'Edit');
      return heading.replace(`</h${level}>`, ` <small>${edit}</small></h${level}>`);
    })
    .replace(LINK, (_, name: string) => {
      const title = toText(name);
      const page = pages.find((other) => isSameTitle(other.title, title));
      return link(
        page ? `view.php?pageid=${page.id}` : `create.php?${place}&title=${encodeURIComponent(title)}`,
        title,
      );
    });
}

export function isSameTitle(one: string, other: string): boolean {
  return one.trim().toLowerCase() === other.trim().toLowerCase();
}

function toText(html: string): string {
  const text = html.replace(/<[^>]*>/g, '').replace(/&(#?\w+);/g, (entity, name: string) => ENTITIES[name] ?? entity);
  return text.replace(/\s+/g, ' ').trim();
}
