/*
 * Answers the wiki functions, and supplies the news, files and readable pages of wiki activities.
 * A request names a wiki, a subwiki or a page; the helpers in rights turn that into what the user
 * may read or edit, and those in write change pages and locks. Editing goes in order: the start
 * gives out the text with a version number and takes a lock, renewals prolong the lock, and saving
 * hands the number back. The state is in the records of the site.
 */
import type { WikiPageEntry } from '@contract/wiki';
import { html, raw } from 'hono/html';
import { z } from 'zod';
import { listsActivities, logsViews } from '../../activities';
import { type Visitor, recordView } from '../../course-access';
import { refuse } from '../../failure';
import { learners } from '../../file-access';
import { id, text, title } from '../../functions/define';
import type { KeepingFeature } from '../feature';
import { isSameTitle, readPart, showPage } from './markup';
import type { OpenWiki, StoredWikiPage, WikiRecords } from './records';
import { openPage, openSubwiki, openWiki, subwikisOf } from './rights';
import { seedWikis } from './seed';
import { addPage, findSubwiki, lock, openForWriting, savePart } from './write';

/**
 * Without a section, the whole page is meant.
 */
const part = { pageid: id, section: text.optional() };

export const wikiFeature: KeepingFeature<WikiRecords> = {
  functions: {
    mod_wiki_get_wikis_by_courses: listsActivities('wiki', 'wikis', (activity, call) => ({
      firstpagetitle: openWiki(call, activity.id).firstpagetitle,
    })),

    mod_wiki_get_subwikis: {
      params: { wikiid: id },
      answer: ({ wikiid }, call) => ({ subwikis: subwikisOf(openWiki(call, wikiid)) }),
    },

    mod_wiki_get_pages: {
      params: { wikiid: id, groupid: id, userid: id },
      // The rest of the arguments, groupid and userid, must match a subwiki that the user may
      // read; otherwise openSubwiki refuses.
      answer({ wikiid, ...place }, call) {
        const wiki = openWiki(call, wikiid);
        return { pages: listPages(wiki, openSubwiki(wiki, place).id) };
      },
    },

    mod_wiki_get_page: {
      params: { pageid: id },
      answer({ pageid }, call) {
        const [page, stored, { wikiid, groupid, userid, canedit }] = openPage(call, pageid);
        const { subwikiid, title } = page;
        // Links are resolved among the pages of the same subwiki only, so a page of another group
        // with that title is not found.
        const content = showPage(call.site.address, page, stored, pagesOf(call, subwikiid));
        return { id: pageid, wikiid, subwikiid, groupid, userid, title, content, caneditpage: canedit };
      },
    },

    mod_wiki_start_page_edit: {
      params: part,
      answer(args, call) {
        const { versions } = openForWriting(call, args);
        // A page is stored together with its first version, so there is a last one.
        const content = readPart(versions.at(-1)!.content, args.section);
        if (content === undefined) {
          refuse('notfound', 'This section is gone. Somebody has taken it out, or given it another title.');
        }
        // Comes after the section is found, so that a refused start leaves no lock behind.
        lock(call, args);
        // Versions count from 1: with three of them this gives 3, and savePart later looks at
        // index 2 to see what the user started from.
        return { content, version: versions.length };
      },
    },

    mod_wiki_update_page_lock: {
      params: part,
      answer(args, call) {
        // Called for its refusals only; the page is not needed. Without it, a user could take a
        // lock while somebody else holds one.
        openForWriting(call, args);
        lock(call, args);
        return { status: true };
      },
    },

    mod_wiki_update_page: {
      params: { ...part, content: text, version: z.int().positive() },
      answer: (args, call) => ({ version: savePart(call, args) }),
    },

    mod_wiki_add_page: {
      params: {
        title: title.min(1),
        content: text,
        subwikiid: id.optional(),
        wikiid: id.optional(),
        groupid: id.optional(),
        userid: id.optional(),
      },
      answer: ({ title, content, ...place }, call) => ({
        pageid: addPage(call, findSubwiki(call, place), title, content),
      }),
    },

    mod_wiki_log_view: logsViews('wiki', 'wikiid'),

    mod_wiki_log_page_view: {
      params: { pageid: id },
      answer(args, call) {
        // Only the page is named, so its subwiki tells which wiki the view counts for. This also
        // refuses those who may not read the page.
        const [, { instance }] = openPage(call, args.pageid);
        recordView(call, openWiki(call, instance).module, 'mod_wiki_log_page_view', args);
        return { status: true };
      },
    },
  },

  changes: {
    /** Who writes has what is written. */
    wiki(visitor, { instance }, since) {
      // Covers just the subwikis that this user may read, so writing in a hidden one is no news.
      const pages = subwikisOf(openWiki(visitor, instance)).flatMap((subwiki) => pagesOf(visitor, subwiki.id));
      // Looks at all versions, not just the last: if Lena saves after since and the user saves on
      // top of that, Lena's version still counts.
      const isNews = pages.some(({ versions }) =>
        versions.some(({ time, userid }) => time > since && userid !== visitor.account.id),
      );
      return isNews ? ['pages'] : [];
    },
  },

  files: { 'mod_wiki/attachments': learners },

  pages: {
    wiki: (visitor, { instance }) =>
      html`${subwikisOf(openWiki(visitor, instance)).flatMap((subwiki) =>
        pagesOf(visitor, subwiki.id).map(
          ({ title, versions }) =>
            html`<h2>${title}</h2>
              ${raw(versions.at(-1)!.content)}`,
        ),
      )}`,
  },

  seed: seedWikis,
};

/**
 * For a subwiki without pages yet the id is 0, which no stored one has, so the list is empty.
 */
function pagesOf({ site }: Visitor, subwikiid: number): StoredWikiPage[] {
  return site.records.wikiPages.filter((page) => page.subwikiid === subwikiid);
}

/** Until somebody writes the page with the wiki's own title, it begins with the oldest one. */
function listPages({ visitor, firstpagetitle }: OpenWiki, subwikiid: number): WikiPageEntry[] {
  const pages = pagesOf(visitor, subwikiid);
  const first = pages.find(({ title }) => isSameTitle(title, firstpagetitle)) ?? pages.at(0);
  // Compares the object and not the title, so at most one page is marked as first.
  return pages.map((page) => ({ id: page.id, title: page.title, firstpage: page === first }));
}
