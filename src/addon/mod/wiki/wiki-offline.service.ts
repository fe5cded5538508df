/*
 * Keeps wiki pages on the device in `NEW_PAGES_TABLE` and finds those that belong to a subwiki.
 * That search goes through `find`, which first fills the gaps in old rows, since looking for
 * `pageid: 0` would not match a null.
 */
import { Injectable } from '@angular/core';
import type { Subwiki } from '@contract/wiki';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import { tryToStore } from '@platform/device-error';
import type { AddonModWikiOfflinePage } from './wiki.records';
import { NEW_PAGES_TABLE } from './wiki.table';

type Stored = CoreOfflineRow<AddonModWikiOfflinePage>;

@Injectable({ providedIn: 'root' })
export class AddonModWikiOfflineProvider extends CoreOfflineStore<AddonModWikiOfflinePage> {
  constructor() {
    super(NEW_PAGES_TABLE, 'version');
  }

  /** Pages of the previous app lack what tells them apart. */
  override async find(values?: Partial<AddonModWikiOfflinePage>, siteId?: string): Promise<Stored[]> {
    const database = await this.sites.getSiteDb(siteId);
    // `rowid` differs from row to row, so each old page gets a `timecreated` of its own. Filled
    // rows no longer match `pageid is null`, so later runs leave them alone.
    const sql = `update ${NEW_PAGES_TABLE.name} set pageid = 0, section = '', version = 0, timecreated = rowid where pageid is null`;
    await tryToStore(database.query(sql));
    return super.find(values, siteId);
  }

  /** The new pages of the subwiki, also those from before it was made. */
  async getSubwikiNewPages(subwiki: Subwiki, siteId?: string): Promise<Stored[]> {
    const { id, wikiid, groupid, userid } = subwiki;
    const pages = await this.find({ pageid: 0 }, siteId);
    // Without `id > 0`, a page stored with `subwikiid` 0 would match every subwiki whose `id` is
    // 0, even one of another wiki or group.
    return pages.filter(
      (page) =>
        (page.wikiid === wikiid && page.groupid === groupid && page.userid === userid) ||
        (id > 0 && page.subwikiid === id),
    );
  }
}
