import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import type { CoreAutoSynced } from '@core/sync/road';
import { isRefused, isWaiting } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { AddonModDataHelperProvider } from './data-helper.service';
import { AddonModDataOfflineProvider } from './data-offline.service';
import type { AddonModDataOfflineAction } from './data.records';
import { AddonModDataProvider } from './data.service';
import { AddonModDataEntryForm } from './entry-form';
import { findChanges } from './fields/field-values';

/** Adds, changes and deletes entries. What waits for a database leaves one after the other. */
@Injectable({ providedIn: 'root' })
export class AddonModDataSyncProvider extends CoreSyncServiceBase<AddonModDataOfflineAction> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_data_autom_synced';

  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly entries = inject(AddonModDataOfflineProvider);
  private readonly helper = inject(AddonModDataHelperProvider);

  constructor() {
    const store = inject(AddonModDataOfflineProvider);
    super(AddonModDataProvider.COMPONENT, 'core.mod_data', AddonModDataSyncProvider.AUTO_SYNCED, store);
  }

  /** What the screens show over the entries of the site. */
  async getActions(dataid: number): Promise<CoreOfflineRow<AddonModDataOfflineAction>[]> {
    const stored = await this.getStored(dataid);
    return Promise.all(stored.filter((row) => !isRefused(row)).map((row) => this.entries.readFiles(row)));
  }

  /** Deletes an entry that only this device knows. The site may have it already, and only its answer was lost. */
  async deleteNew(row: CoreOfflineRow<AddonModDataOfflineAction>, siteId: string): Promise<void> {
    await this.entries.save({ ...row, action: 'delete', fields: null, words: '', answer: null }, siteId);
    await this.entries.deleteFiles(row, siteId);
    this.domUtils.showToast('core.deleted', true);
    this.cron.hurry();
  }

  /**
   * Takes a deletion back, which the site may have done already. What was changed before is sent again: when the site
   * refuses it, it waits for its user with the reason.
   */
  async keepEntry(row: CoreOfflineRow<AddonModDataOfflineAction>, siteId: string): Promise<void> {
    const kept = { ...row, action: 'edit' as const };
    await this.entries.save(kept, siteId);
    await this.submit(kept, siteId).catch(() => (kept.fields ? this.cron.hurry() : this.entries.discard(kept, siteId)));
  }

  override getSyncId({ dataid }: Pick<AddonModDataOfflineAction, 'dataid'>): number {
    return dataid;
  }

  protected override async getWord(row: AddonModDataOfflineAction, siteId: string): Promise<string> {
    if (row.action === 'delete') {
      return 'core.deleted';
    }
    // It is there, whether or not the app finds that out.
    const isPending = await this.isPending(row, siteId).catch(() => false);
    return isPending ? 'addon.mod_data.entrypendingapproval' : 'core.saved';
  }

  protected override isFinal({ entryid, action }: AddonModDataOfflineAction): boolean {
    return entryid < 0 && action !== 'delete';
  }

  protected override isVersion({ action }: AddonModDataOfflineAction): boolean {
    return action !== 'delete';
  }

  override describe({ action, fields, words }: AddonModDataOfflineAction): CoreWords {
    if (action === 'delete' || !fields) {
      return { text: this.lang.instant(action === 'delete' ? 'addon.mod_data.wantstodelete' : 'core.restore') };
    }
    return { text: words ?? undefined, files: fields.flatMap(({ files }) => listFiles(files)) };
  }

  protected override async addWords(
    row: AddonModDataOfflineAction,
    siteId: string,
  ): Promise<AddonModDataOfflineAction> {
    const { dataid, fields: values, words } = row;
    if (words !== null || !values) {
      return row;
    }
    const form = new AddonModDataEntryForm(await this.dataProvider.getFields(dataid, siteId), values);
    return { ...row, words: this.helper.describe(form) };
  }

  override getForm(row: AddonModDataOfflineAction): CorePagePlace | undefined {
    const { fields, courseid: courseId, cmid: id, name, entryid: entryId } = row;
    const params = { module: { id, name }, courseId, entryId };
    return fields && id ? { name: 'AddonModDataEditPage', params } : undefined;
  }

  /** Deleted new entries have been given up already. */
  protected override isMissed({ entryid, action }: AddonModDataOfflineAction): boolean {
    return entryid > 0 || action !== 'delete';
  }

  protected override send(...sent: [AddonModDataOfflineAction, siteId: string, callid: string]): Promise<number> {
    return this.dataProvider.sendAction(...sent);
  }

  protected override async findSame(
    { dataid, entryid, action, fields }: AddonModDataOfflineAction,
    siteId: string,
  ): Promise<number | undefined> {
    if (action !== 'edit' || !fields) {
      return undefined;
    }
    const [entry, all] = await Promise.all([
      this.dataProvider.getEntry(dataid, entryid, siteId),
      this.dataProvider.getFields(dataid, siteId),
    ]);
    return findChanges(all, fields, entry).length ? undefined : entry.timemodified;
  }

  protected override async read(row: AddonModDataOfflineAction, siteId: string): Promise<number> {
    const { dataid, entryid, groupid, action } = row;
    const { entries } = await this.dataProvider.getEntries(dataid, groupid, undefined, siteId);
    const isThere = entryid > 0 && action !== 'delete';
    const entry = isThere ? await this.dataProvider.getEntry(dataid, entryid, siteId) : undefined;
    // The user sees the list. What comes after it may be newer.
    return (entries.find(({ id }) => id === entryid) ?? entry)?.timemodified ?? 0;
  }

  /** Of a new entry that waits, only the answer of the site may be missing. */
  protected override async giveUp(row: AddonModDataOfflineAction, siteId: string): Promise<void> {
    const stored = await this.entries.findRow(row, siteId);
    const mayBeThere = stored?.action === 'add' && isWaiting(stored);
    await (mayBeThere ? this.deleteNew(stored, siteId) : this.entries.discard(row, siteId));
  }

  /** Whether nobody else sees the entry yet. */
  private async isPending(row: AddonModDataOfflineAction, siteId: string): Promise<boolean> {
    const { dataid, entryid, courseid, cmid } = row;
    if (entryid > 0) {
      return !(await this.dataProvider.getEntry(dataid, entryid, siteId)).approved;
    }
    const { approval, manageapproved } = await this.dataProvider.getDatabase(courseid, cmid, siteId);
    return approval && !manageapproved;
  }
}
