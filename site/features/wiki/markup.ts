import { escapeHtml } from '../../escape-html';
import type { StoredSubwiki, StoredWikiPage } from './records';

const HEADING = /<h([1-6])\b[^>]*>(.*?)<\/h\1>/gs;
const LINK = /\[\[([^[\]<>]+)\]\]/g;
const ENTITIES: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'", nbsp: ' ' };

/** Sections are named by their titles. Where several have the same, all but the first get a number. */
function findHeadings(html: string): { readonly name: string; readonly level: string; readonly start: number }[] {
  const names = new Set<string>();
  return [...html.matchAll(HEADING)].map(({ index: start, 1: level, 2: text }) => {
    const title = toText(text);
    let name = title;
    for (let number = 2; names.has(name); number++) {
      name = `${title} (${number})`;
    }
    names.add(name);
    return { name, level, start };
  });
}

/** From its heading to the next one that is not below it. */
function findSection(html: string, name: string): readonly [start: number, end: number] | undefined {
  const headings = findHeadings(html);
  const place = headings.findIndex((heading) => heading.name === name);
  if (place < 0) {
    return undefined;
  }
  const { start, level } = headings[place];
  const next = headings.slice(place + 1).find((other) => other.level <= level);
  return [start, next?.start ?? html.length];
}

/** One section, or all of the page without a name; nothing when there is no such section. */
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
  const { content } = versions.at(-1)!;
  const sections = findHeadings(content).values();
  return content
    .replace(HEADING, (heading, level: string) => {
      const { name } = sections.next().value!;
      const edit = link(`edit.php?pageid=${id}&section=${encodeURIComponent(name)}`, 'Edit');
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
  const text = html.replace(/<[^<>]*>/g, '').replace(/&(#?\w+);/g, (entity, name: string) => ENTITIES[name] ?? entity);
  return text.replace(/\s+/g, ' ').trim();
}
