/*
 * Tells the sync of the base class what is particular to wikis: how rows are grouped, named,
 * opened, sent and read again. `pageid` decides most of it: with 0 the row is a new page to
 * create, otherwise a change to save against a version. The rows themselves are not stored or
 * deleted here; the store goes to the base class.
 */
import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import type { CoreAutoSynced } from '@core/sync/road';
import { isReplaced } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import type { CoreWords } from '@core/sync/work';
import { AddonModWikiOfflineProvider } from './wiki-offline.service';
import type { AddonModWikiOfflinePage } from './wiki.records';
import { AddonModWikiProvider } from './wiki.service';

/** Sends what the user writes. What waits for a wiki leaves together. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiSyncProvider extends CoreSyncServiceBase<AddonModWikiOfflinePage> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_wiki_autom_synced';

  private readonly wikis = inject(AddonModWikiProvider);
  protected override readonly readsLate = true;

  constructor() {
    // A local constant, because `this` cannot be used before `super`.
    const store = inject(AddonModWikiOfflineProvider);
    super(AddonModWikiProvider.COMPONENT, 'core.mod_wiki', AddonModWikiSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ wikiid }: Pick<AddonModWikiOfflinePage, 'wikiid'>): number {
    // Rows of all groups and users of a wiki share this id.
    return wikiid;
  }

  protected override getName({ name, title }: AddonModWikiOfflinePage): string {
    // A change may have an empty title, which leaves the name of the wiki alone, without a colon.
    return [name, title].filter(Boolean).join(': ');
  }

  protected override isFinal({ pageid }: AddonModWikiOfflinePage): boolean {
    return !pageid;
  }

  override describe({ content }: AddonModWikiOfflinePage): CoreWords {
    return { text: content };
  }

  override getForm(page: AddonModWikiOfflinePage): CorePagePlace {
    const { courseid, wikiid, groupid, userid, pageid, section, timecreated } = page;
    const place = { courseId: courseid, wikiId: wikiid, groupId: groupid, userId: userid };
    const thing = pageid ? { pageId: pageid, section } : { timeCreated: timecreated };
    return { name: 'AddonModWikiEditPage', params: { ...place, ...thing } };
  }

  protected override async send(page: AddonModWikiOfflinePage, siteId: string, callid: string): Promise<number> {
    if (page.pageid) {
      // The number answered is the version the page has after the change.
      return this.wikis.savePageContent(page, siteId, callid);
    }
    // A new page has no version to go on from, hence the 0.
    await this.wikis.createPage(page, siteId, callid);
    return 0;
  }

  protected override async read(page: CoreOfflineRow<AddonModWikiOfflinePage>, siteId: string): Promise<number> {
    const { pageid, section, title } = page;
    // The version answered is the one the site has now, so the user's text can replace it without
    // counting as a change of something older.
    if (pageid && isReplaced(page)) {
      // The user wants to replace what the site has now, which takes the lock.
      return (await this.wikis.lockPageForEditing(pageid, section, siteId)).version;
    }
    // Neither this answer nor the text read below is used here; the calls renew the cache.
    await this.wikis.getWikiSubwikis(page.wikiid, siteId);
    const pages = await this.wikis.getSubwikiPages(page, siteId);
    // A new page knows no id, so its title is looked up among the pages of the same place. If none
    // has it, no text is read.
    const id = pageid || pages.find((other) => other.title === title)?.id;
    await (id && this.wikis.getPageContents(id, siteId));
    return 0;
  }
}
