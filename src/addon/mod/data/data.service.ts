import { Injectable, inject } from '@angular/core';
import type { Database, DatabaseAccess, DatabaseEntries, DatabaseEntry, DatabaseField } from '@contract/database';
import { findActivity } from '@core/course/find-activity';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import type { AddonModDataSearchState } from './data.records';

type Order = Pick<AddonModDataSearchState, 'sortBy' | 'sortDirection' | 'page'>;

const PREFIX = 'AddonModData:';

/** The database activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModDataProvider {
  static readonly COMPONENT = 'AddonModData';
  /** Entries on a page of the list. */
  static readonly PER_PAGE = 25;
  /** The newest entries first, all of them. */
  static readonly INITIAL_SEARCH: AddonModDataSearchState = {
    sortBy: '0',
    sortDirection: 'DESC',
    page: 0,
    text: '',
    searching: false,
    searchingAdvanced: false,
    advanced: [],
  };

  private readonly sites = inject(CoreSitesProvider);

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await this.sites.getSite(siteId)).wsAvailable('mod_data_get_databases_by_courses');
  }

  async getDatabase(courseId: number, moduleId: number, siteId?: string): Promise<Database> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${PREFIX}databases:${courseId}` };
    const { databases } = await site.readShared(
      'mod_data_get_databases_by_courses',
      { courseids: [courseId] },
      options,
    );
    return findActivity(databases, ({ coursemodule }) => coursemodule === moduleId);
  }

  /** What the user may do there, in one group or at all. */
  async getDatabaseAccessInformation(databaseid: number, groupid?: number, siteId?: string): Promise<DatabaseAccess> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_data_get_access', { databaseid, groupid }, { cacheKey: databaseKey(databaseid) });
  }

  async getFields(databaseid: number, siteId?: string): Promise<DatabaseField[]> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('mod_data_get_fields', { databaseid }, { cacheKey: databaseKey(databaseid) })).fields;
  }

  /** One page of the list. The group 0 stands for all. */
  async getEntries(
    databaseid: number,
    groupid: number,
    { sortBy, sortDirection, page }: Order = AddonModDataProvider.INITIAL_SEARCH,
    siteId?: string,
  ): Promise<DatabaseEntries> {
    const site = await this.sites.getSite(siteId);
    const args = { databaseid, groupid, sortBy, sortDirection, page, perpage: AddonModDataProvider.PER_PAGE };
    const options = { cacheKey: databaseKey(databaseid) };
    return keepEntries(site, () => site.read('mod_data_get_entries', args, options));
  }

  /** The same of those that match: either the text or, in an advanced search, all of the criteria. */
  async searchEntries(
    databaseid: number,
    groupid: number,
    { sortBy, sortDirection, page, searchingAdvanced, ...search }: AddonModDataSearchState,
    siteId?: string,
  ): Promise<DatabaseEntries> {
    const site = await this.sites.getSite(siteId);
    const wanted = searchingAdvanced ? { advanced: [...search.advanced] } : { text: search.text };
    const order = { sortBy, sortDirection, page, perpage: AddonModDataProvider.PER_PAGE };
    const args = { databaseid, groupid, ...wanted, ...order };
    const options = { cacheKey: databaseKey(databaseid) };
    return keepEntries(site, () => site.read('mod_data_search_entries', args, options));
  }

  /** Goes through the list page by page, the newest entries first. */
  async *readAllPages(dataId: number, groupId: number, siteId?: string): AsyncGenerator<DatabaseEntry[]> {
    let page = 0;
    let total = 1;
    while (page * AddonModDataProvider.PER_PAGE < total) {
      const order = { ...AddonModDataProvider.INITIAL_SEARCH, page: page++ };
      const { entries, totalcount } = await this.getEntries(dataId, groupId, order, siteId);
      total = totalcount;
      yield entries;
    }
  }

  async getEntry(dataId: number, entryid: number, siteId?: string): Promise<DatabaseEntry> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_data_get_entry', { entryid }, { cacheKey: databaseKey(dataId) });
  }

  async logView(databaseid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_data_log_view', { databaseid });
  }

  /** The next reading asks the site for the databases of the course. */
  async invalidateDatabaseData(courseId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(`${PREFIX}databases:${courseId}`);
  }

  /** The same for the fields and entries of one, and for what the user may do there. */
  async invalidateEntriesData(dataId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(databaseKey(dataId));
  }

  /** The same for all that is known of databases. */
  async invalidateContent(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(PREFIX);
  }
}

function databaseKey(dataId: number): string {
  return `${PREFIX}database:${dataId}`;
}

/** Each entry of a new list counts as read by itself, so that it opens without a network, too. */
async function keepEntries(site: CoreSite, read: () => Promise<DatabaseEntries>): Promise<DatabaseEntries> {
  const { result, failure } = await site.followAnswers(read);
  if (!failure) {
    const answers = result.entries.map((answer) => {
      return { cacheKey: databaseKey(answer.dataid), args: { entryid: answer.id }, answer };
    });
    await tryToStore(site.keepAnswers('mod_data_get_entry', answers));
  }
  return result;
}
