import { Injectable, inject } from '@angular/core';
import type {
  Database,
  DatabaseAccess,
  DatabaseEntries,
  DatabaseEntry,
  DatabaseField,
  DatabaseFieldNotification,
  DatabaseValue,
} from '@contract/database';
import { findActivity } from '@core/course/find-activity';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import { CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { type CoreRowState, GONE, hasArrived } from '@core/sync/row-state';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import type {
  AddonModDataEntrySentData,
  AddonModDataOfflineAction,
  AddonModDataSearchState,
  AddonModDataEntryChangedData,
} from './data.records';
import { findChanges } from './fields/field-values';

type Order = Pick<AddonModDataSearchState, 'sortBy' | 'sortDirection' | 'page'>;

const PREFIX = 'AddonModData:';

/** The site does not take what was typed, and says so of each field. */
export class AddonModDataFieldsError extends CoreError {
  constructor(readonly notifications: readonly DatabaseFieldNotification[]) {
    const texts = notifications.map(({ fieldname, notification }) => escapeHtml(`${fieldname}: ${notification}`));
    super('refused', texts.join('<br>'), 'invalidvalue');
  }
}

/** The database activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModDataProvider {
  static readonly COMPONENT = 'AddonModData';
  static readonly ENTRY_CHANGED: CoreEventName<AddonModDataEntryChangedData> = 'addon_mod_data_entry_changed';
  static readonly ENTRY_SENT: CoreEventName<AddonModDataEntrySentData> = 'addon_mod_data_entry_sent';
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

  private readonly events = inject(CoreEventsProvider);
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
    return keepEntries(site, await site.read('mod_data_get_entries', args, options));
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
    return keepEntries(site, await site.read('mod_data_search_entries', args, options));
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

  /** Answers the time of the change. */
  async sendAction(row: AddonModDataOfflineAction, siteId: string, callid: string): Promise<number> {
    const { entryid, action, fields } = row;
    if (action === 'delete') {
      await this.deleteEntry(row, siteId, callid);
      return 0;
    }
    if (!fields) {
      return this.requireEntry(row, siteId);
    }
    return entryid < 0 ? this.addEntry(row, siteId, callid) : this.editEntry(row, siteId, callid);
  }

  async approveEntry(dataId: number, entryid: number, approve: boolean, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_data_mark_entry_approved', { entryid, approve }, { outdates: databaseKey(dataId) });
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

  private async addEntry(row: AddonModDataOfflineAction, siteId: string, callid: string): Promise<number> {
    const { dataid: databaseid, entryid: offlineEntryId, groupid } = row;
    const site = await this.sites.getSite(siteId);
    const args = { databaseid, groupid, contents: listValues(row) };
    const answer = await site.write('mod_data_add_entry', args, { callid, outdates: databaseKey(databaseid) });
    if (!answer.newentryid) {
      throw new AddonModDataFieldsError(answer.fieldnotifications ?? []);
    }
    const sent: AddonModDataEntrySentData = { entryId: answer.newentryid, offlineEntryId };
    this.events.trigger(AddonModDataProvider.ENTRY_SENT, sent, siteId);
    return 0;
  }

  /** For an entry that was to be deleted and is not: the site may have done it already. */
  private async requireEntry({ dataid, entryid }: AddonModDataOfflineAction, siteId: string): Promise<number> {
    const site = await this.sites.getSite(siteId);
    await this.invalidateEntriesData(dataid, siteId);
    return (await site.requireNewAnswers(() => this.getEntry(dataid, entryid, siteId))).timemodified;
  }

  private async editEntry(row: AddonModDataOfflineAction, siteId: string, callid: string): Promise<number> {
    const site = await this.sites.getSite(siteId);
    // Rows of the previous app do not know what their user had seen.
    const args = { entryid: row.entryid, contents: await this.listChanges(row, site), known: row.known ?? undefined };
    const answer = await site.write('mod_data_update_entry', args, { callid, outdates: databaseKey(row.dataid) });
    if (!answer.updated) {
      throw new AddonModDataFieldsError(answer.fieldnotifications ?? []);
    }
    return answer.timemodified ?? 0;
  }

  /**
   * Without the fields that are on the site as they are in the row: it may not take any more what it took before, such as an
   * option that has another name since.
   */
  private async listChanges(
    row: AddonModDataOfflineAction & Partial<CoreRowState>,
    site: CoreSite,
  ): Promise<DatabaseValue[]> {
    const options = { cacheKey: databaseKey(row.dataid), preferCache: true };
    const values = listValues(row);
    // An earlier change may have arrived, though its answer was lost. This one may take it back.
    if (row.tried && (await this.requireEntry(row, site.getId())) !== row.known) {
      return values;
    }
    const known = await Promise.all([
      site.read('mod_data_get_entry', { entryid: row.entryid }, options),
      site.read('mod_data_get_fields', { databaseid: row.dataid }, options),
    ]).catch(() => undefined);
    // Nobody knows whether the site has another version.
    if (known?.[0].timemodified !== row.known) {
      return values;
    }
    const [entry, { fields }] = known;
    const changed = findChanges(fields, row.fields!, entry).map(({ fieldid }) => fieldid);
    return values.filter(({ fieldid }) => changed.includes(fieldid));
  }

  /**
   * The id that the site gave to a new entry, when only its answer was lost: the same call gets it again. Else the site sees
   * an entry without a value now.
   */
  private async findArrived(
    { dataid: databaseid, groupid }: AddonModDataOfflineAction,
    siteId: string,
    callid: string,
  ): Promise<number | undefined> {
    const site = await this.sites.getSite(siteId);
    const options = { callid, outdates: databaseKey(databaseid) };
    try {
      return (await site.write('mod_data_add_entry', { databaseid, groupid, contents: [] }, options)).newentryid;
    } catch (error) {
      // Written anew since, it can only be deleted where it stands.
      if (CoreError.isRefusal(error) && !hasArrived(error)) {
        return undefined;
      }
      throw error;
    }
  }

  /** Whoever has changed a new entry where it stands wants to keep it. */
  private async isAsAdded(dataId: number, entryId: number, siteId: string): Promise<boolean> {
    const { timecreated, timemodified } = await this.getEntry(dataId, entryId, siteId);
    return timemodified === timecreated;
  }

  /** One that is gone already is what the user wants. */
  private async deleteEntry(row: AddonModDataOfflineAction, siteId: string, callid: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    const entryid = row.entryid > 0 ? row.entryid : await this.findArrived(row, siteId, callid);
    if (!entryid) {
      return;
    }
    const options = { callid: `${callid}-delete`, outdates: databaseKey(row.dataid) };
    try {
      if (row.entryid > 0 || (await this.isAsAdded(row.dataid, entryid, siteId))) {
        await site.write('mod_data_delete_entry', { entryid, known: row.known || undefined }, options);
      }
    } catch (error) {
      if (!CoreError.hasCode(error, GONE)) {
        throw error;
      }
    }
  }
}

/** New files are a draft area of the site by now. What is still a list is there already. */
function listValues({ fields }: AddonModDataOfflineAction): DatabaseValue[] {
  return (fields ?? [])
    .filter(({ files }) => !Array.isArray(files))
    .map(({ files, value = '', ...place }) => ({ ...place, value: (files as number) ?? value }));
}

function databaseKey(dataId: number): string {
  return `${PREFIX}database:${dataId}`;
}

/** Each entry of a new list counts as read by itself, so that it opens without a network, too. */
async function keepEntries(site: CoreSite, list: DatabaseEntries): Promise<DatabaseEntries> {
  if (!site.whyOld(list)) {
    const answers = list.entries.map((answer) => {
      return { cacheKey: databaseKey(answer.dataid), args: { entryid: answer.id }, answer };
    });
    await tryToStore(site.keepAnswers('mod_data_get_entry', answers));
  }
  return list;
}
