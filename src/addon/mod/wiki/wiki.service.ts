/*
 * Does the reading and writing of wikis on the site. Reads of subwikis, page lists and texts share
 * one cache key, and saving or creating a page outdates that key, so the next reading shows links
 * and lists as they are then. The wikis of a course have a key of their own. To change a page,
 * lock it, keep the version that comes with the text, renew the lock while writing, and save with
 * that version.
 */
import { Injectable, inject } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import type { Subwiki, Wiki, WikiPage, WikiPageEntry } from '@contract/wiki';
import { findActivity } from '@core/course/find-activity';
import { CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { AddonModWikiOfflinePage, AddonModWikiPageCreatedData, AddonModWikiPlace } from './wiki.records';

/**
 * Each cache key here has to begin with this, or `invalidateContent` would miss it.
 */
const PREFIX = 'AddonModWiki:';
/** What changes whenever somebody writes: pages link to each other. */
const PAGES = `${PREFIX}pages`;

/** Wikis, their subwikis and pages on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiProvider {
  static readonly COMPONENT = 'AddonModWiki';
  /** Event: the site has a page that was written here. */
  static readonly PAGE_CREATED_EVENT: CoreEventName<AddonModWikiPageCreatedData> = 'addon_mod_wiki_page_created';

  private readonly events = inject(CoreEventsProvider);
  private readonly sites = inject(CoreSitesProvider);

  getWiki(courseId: number, moduleId: number, siteId?: string): Promise<Wiki> {
    return this.findWiki(courseId, ({ coursemodule }) => coursemodule === moduleId, siteId);
  }

  getWikiById(courseId: number, wikiId: number, siteId?: string): Promise<Wiki> {
    return this.findWiki(courseId, ({ id }) => id === wikiId, siteId);
  }

  async getWikiSubwikis(wikiid: number, siteId?: string): Promise<Subwiki[]> {
    const site = await this.sites.getSite(siteId);
    // Shares the key of the pages, because the first page written in a subwiki changes this list
    // too.
    return (await site.read('mod_wiki_get_subwikis', { wikiid }, { cacheKey: PAGES })).subwikis;
  }

  async getSubwikiPages({ wikiid, groupid, userid }: AddonModWikiPlace, siteId?: string): Promise<WikiPageEntry[]> {
    const site = await this.sites.getSite(siteId);
    // Asks by place and not by subwiki id, so it also works for a subwiki that has no page yet.
    return (await site.read('mod_wiki_get_pages', { wikiid, groupid, userid }, { cacheKey: PAGES })).pages;
  }

  async getPageContents(pageid: number, siteId?: string): Promise<WikiPage> {
    return (await this.sites.getSite(siteId)).read('mod_wiki_get_page', { pageid }, { cacheKey: PAGES });
  }

  /** The next reading asks the site. */
  async invalidateContent(siteId?: string): Promise<void> {
    // Reaches the wikis of the courses as well as the pages, but on this site only.
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(PREFIX);
  }

  /** Gives the text to change. For five minutes nobody else may change this part. */
  async lockPageForEditing(
    pageid: number,
    section = '',
    siteId?: string,
  ): Promise<SiteAnswer<'mod_wiki_start_page_edit'>> {
    const site = await this.sites.getSite(siteId);
    // Each time anew: the answer to an earlier try would be an older text.
    const options = { callid: crypto.randomUUID() };
    return site.write('mod_wiki_start_page_edit', nameParts(pageid, section), options);
  }

  async renewPageLock(pageid: number, section = '', siteId?: string): Promise<void> {
    // Rejects with `locked` if somebody else has taken the part after the lock ran out.
    await (await this.sites.getSite(siteId)).write('mod_wiki_update_page_lock', nameParts(pageid, section));
  }

  /** Answers the version that the page has then. */
  async savePageContent(
    { pageid, content, section, version }: AddonModWikiOfflinePage,
    siteId: string,
    callid: string,
  ): Promise<number> {
    const site = await this.sites.getSite(siteId);
    // `version` is the one the text was begun from. If this part has changed on the site since,
    // the write is refused with `changed`; a change to another section does not matter.
    const args = { ...nameParts(pageid, section), content, version };
    // The `callid` comes from the caller, unlike that of a lock, so a repeated try can carry the
    // same one.
    return (await site.write('mod_wiki_update_page', args, { callid, outdates: PAGES })).version;
  }

  async createPage(page: AddonModWikiOfflinePage, siteId: string, callid: string): Promise<void> {
    const { title, content, subwikiid, wikiid, groupid, userid, timecreated } = page;
    // A known id is enough alone. With `subwikiid` 0, wiki 7, group 1 and user 0, the site gets `{
    // wikiid: 7, groupid: 1, userid: 0 }` and finds the subwiki by these.
    const place = subwikiid ? { subwikiid } : { wikiid, groupid, userid };
    const site = await this.sites.getSite(siteId);
    const options = { callid, outdates: PAGES };
    const { pageid: pageId } = await site.write('mod_wiki_add_page', { title, content, ...place }, options);
    const data: AddonModWikiPageCreatedData = { pageId, pageTitle: title, wikiId: wikiid, timeCreated: timecreated };
    // Reached only once the site has answered; a failed write throws before it. `timeCreated` lets
    // a listener match the new id with the page it knew on the device.
    this.events.trigger(AddonModWikiProvider.PAGE_CREATED_EVENT, data, siteId);
  }

  async logView(wikiid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_wiki_log_view', { wikiid });
  }

  async logPageView(pageid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_wiki_log_page_view', { pageid });
  }

  private async findWiki(courseId: number, isWanted: (wiki: Wiki) => boolean, siteId?: string): Promise<Wiki> {
    const site = await this.sites.getSite(siteId);
    // One answer serves all wikis of the course. Writing a page does not outdate it, as its key is
    // not `PAGES`.
    const options = { cacheKey: `${PREFIX}wikis:${courseId}` };
    const { wikis } = await site.readShared('mod_wiki_get_wikis_by_courses', { courseids: [courseId] }, options);
    return findActivity(wikis, isWanted);
  }
}

function nameParts(pageid: number, section: string) {
  // Spreading an empty text adds nothing, so `(3, '')` gives `{ pageid: 3 }`, which means the
  // whole page, and `(3, 'Eggs')` gives `{ pageid: 3, section: 'Eggs' }`.
  return { pageid, ...(section && { section }) };
}
