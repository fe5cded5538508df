/*
 * Makes all changes to wiki pages and their locks. openForWriting is the gate for existing pages:
 * it checks the rights and looks for locks of others, and both locking and saving depend on it
 * having been passed. Saving adds a version and never alters an old one, then gives up the lock.
 * New pages take another way, through findSubwiki and addPage, and need no lock.
 */
import type { Subwiki } from '@contract/wiki';
import type { Visitor } from '../../course-access';
import { refuse } from '../../failure';
import { isSameTitle, readPart, replacePart } from './markup';
import type { StoredWikiPage, WikiLock } from './records';
import { openPage, openSubwiki, openWiki } from './rights';

/** In seconds. */
const LOCKED = 5 * 60;

/**
 * A page, or one section of it; a missing section and an empty one mean the same.
 */
interface Part {
  readonly pageid: number;
  readonly section?: string;
}

/** The page, for those who may write it while nobody else does. */
export function openForWriting(visitor: Visitor, { pageid, section = '' }: Part): StoredWikiPage {
  const [page, , { canedit }] = openPage(visitor, pageid);
  if (!canedit) {
    refuse('nopermission', 'You may read this page, but not change it.');
  }
  const now = visitor.site.now();
  // A lock on the whole page blocks each section, and one on any section blocks the whole page,
  // but two different sections can be written at once. A lock from second 1000 lasts until 1300
  // and no longer counts at 1300 itself.
  const isInTheWay = (lock: WikiLock) =>
    lock.pageid === pageid && (!section || !lock.section || lock.section === section) && lock.until > now;
  const holder = visitor.site.records.wikiLocks.find(
    (lock) => lock.userid !== visitor.account.id && isInTheWay(lock),
  )?.userid;
  if (holder) {
    refuse('locked', `${visitor.site.account(holder)?.firstname ?? 'Somebody'} is writing here at the moment.`);
  }
  return page;
}

/**
 * Checks nothing itself, so openForWriting has to come first.
 */
export function lock(visitor: Visitor, { pageid, section = '' }: Part): void {
  // Taking the old lock out first makes this a renewal and keeps one lock for each user and part.
  unlock(visitor, { pageid, section });
  const { site, account } = visitor;
  site.records.wikiLocks.push({ pageid, section, userid: account.id, until: site.now() + LOCKED });
}

export function unlock({ site, account }: Visitor, { pageid, section = '' }: Part): void {
  const isOwn = (one: WikiLock) => one.userid === account.id && one.pageid === pageid && one.section === section;
  // Puts a new array in place, so read wikiLocks from the records each time and do not hold on to
  // it.
  site.records.wikiLocks = site.records.wikiLocks.filter((one) => !isOwn(one));
}

/** Replaces nothing that the user has not seen. Gives the version that the page has then. */
export function savePart(visitor: Visitor, part: Part & { content: string; version: number }): number {
  const { content, section, version } = part;
  const { versions } = openForWriting(visitor, part);
  const { earlier } = visitor as { readonly earlier?: { readonly version?: number } };
  const seen = versions[version - 1]?.content ?? refuse('invalidvalue', 'There is no such version.');
  const current = versions.at(-1)!.content;
  const now = readPart(current, section);
  const isSeen = now === readPart(seen, section) || earlier?.version === versions.length;
  // A section that is gone cannot be saved. Changes elsewhere do no harm: if only “Eggs” has
  // changed since version 2, another section still reads the same and can be saved.
  if (now === undefined || (!isSeen && now !== content)) {
    refuse('changed', 'Somebody has changed this page meanwhile.');
  }
  // Text that is already there adds no version, so sending the same again succeeds with the number
  // unchanged.
  if (now !== content) {
    const { account, site } = visitor;
    // The part goes into the current text, not the one the user started from, which keeps what
    // others wrote in other sections.
    versions.push({ content: replacePart(current, section, content), userid: account.id, time: site.now() });
  }
  unlock(visitor, part);
  return versions.length;
}

/** Gives the id of the new page. */
export function addPage(visitor: Visitor, subwiki: Subwiki, title: string, content: string): number {
  const { account, site } = visitor;
  const { subwikis, wikiPages } = site.records;
  if (!subwiki.canedit) {
    refuse('nopermission', 'You may read this wiki, but not write in it.');
  }
  const { wikiid: instance, groupid, userid } = subwiki;
  // One above the highest id in use, or 1 when there is none.
  const subwikiid = subwiki.id || Math.max(0, ...subwikis.map(({ id }) => id)) + 1;
  if (wikiPages.some((page) => page.subwikiid === subwikiid && isSameTitle(page.title, title))) {
    refuse('exists', `There is a page “${title}” already.`);
  }
  // Stored only after the title is accepted, so that a refusal leaves no subwiki without a page.
  if (!subwiki.id) {
    subwikis.push({ id: subwikiid, instance, groupid, userid });
  }
  const id = Math.max(0, ...wikiPages.map((page) => page.id)) + 1;
  wikiPages.push({ id, subwikiid, title, versions: [{ content, userid: account.id, time: site.now() }] });
  return id;
}

/** That with the id, or that of the wiki, group and user. */
export function findSubwiki(
  visitor: Visitor,
  {
    subwikiid,
    wikiid,
    groupid = 0,
    userid = 0,
  }: Partial<Record<'subwikiid' | 'wikiid' | 'groupid' | 'userid', number>>,
): Subwiki {
  // An id that is not found, such as 0, falls back to the wiki, group and user. Either way
  // openSubwiki decides whether the user may read it.
  const made = visitor.site.records.subwikis.find(({ id }) => id === subwikiid);
  const wiki = openWiki(visitor, made?.instance ?? wikiid ?? 0);
  return made ? openSubwiki(wiki, made) : openSubwiki(wiki, { groupid, userid });
}
