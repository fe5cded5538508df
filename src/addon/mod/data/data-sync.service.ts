import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/nav-controller';
import { isSiteFile } from '@core/services/file-entries';
import type { CoreOfflineRow } from '@core/sync/offline-store';
import {
  type CoreFilesStep,
  CoreOfflineSync,
  type CoreUnsentItem,
  type CoreWords,
  isRefused,
  isWaiting,
} from '@core/sync/offline-sync';
import { type CoreRowFiles, listFiles } from '@core/sync/unsent-files.service';
import { AddonModDataOfflineProvider } from './data-offline.service';
import type { AddonModDataOfflineAction } from './data.records';
import { AddonModDataProvider } from './data.service';
import { readValues } from './fields/field-values';

/** Adds, changes and deletes entries. What waits for a database leaves one after the other. */
@Injectable({ providedIn: 'root' })
export class AddonModDataSyncProvider extends CoreOfflineSync<AddonModDataOfflineAction> {
  static readonly AUTO_SYNCED = 'addon_mod_data_autom_synced';

  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly entries = inject(AddonModDataOfflineProvider);

  constructor() {
    const store = inject(AddonModDataOfflineProvider);
    super(AddonModDataProvider.COMPONENT, 'core.mod_data', AddonModDataSyncProvider.AUTO_SYNCED, store);
  }

  /** What the screens show over the entries of the site. */
  async getActions(dataid: number): Promise<CoreOfflineRow<AddonModDataOfflineAction>[]> {
    const stored = await this.getStored(dataid);
    return Promise.all(stored.filter((row) => !isRefused(row)).map((row) => this.readFiles(row)));
  }

  /** Deletes an entry that only this device knows. The site may have it already, and only its answer was lost. */
  async deleteNew(row: CoreOfflineRow<AddonModDataOfflineAction>, siteId: string): Promise<void> {
    await this.entries.save({ ...row, action: 'delete', fields: null, words: '', answer: null }, siteId);
    await this.deleteFiles(row, siteId);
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
    await this.submit(kept, siteId).catch(() => (kept.fields ? this.cron.hurry() : this.discard(kept, siteId)));
  }

  override getSyncId({ dataid }: Pick<AddonModDataOfflineAction, 'dataid'>): number {
    return dataid;
  }

  protected override getName({ name }: AddonModDataOfflineAction): string {
    // Rows of the previous app have none.
    return name || this.lang.instant('core.mod_data');
  }

  protected override getWord({ action }: AddonModDataOfflineAction): string {
    return action === 'delete' ? 'core.deleted' : 'core.saved';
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
    return { text: words, files: fields.flatMap(({ files }) => listFiles(files)) };
  }

  protected override getForm(row: AddonModDataOfflineAction): CorePagePlace | undefined {
    const { action, fields, courseid: courseId, cmid: id, name, entryid: entryId } = row;
    const params = { module: { id, name }, courseId, entryId };
    return action === 'delete' || !fields || !id ? undefined : { name: 'AddonModDataEditPage', params };
  }

  protected override async present(
    row: AddonModDataOfflineAction,
    siteId: string,
  ): Promise<Omit<CoreUnsentItem, 'name'>> {
    return { ...(await super.present(row, siteId)), discard: () => this.giveUp(row, siteId) };
  }

  /** Deleted new entries have been given up already. */
  protected override isMissed({ entryid, action }: AddonModDataOfflineAction): boolean {
    return entryid > 0 || action !== 'delete';
  }

  protected override async withFiles(
    row: AddonModDataOfflineAction,
    step: CoreFilesStep,
  ): Promise<AddonModDataOfflineAction> {
    if (row.action === 'delete' || !row.fields) {
      return row;
    }
    const fields = row.fields.map(async (field) => {
      const { files, fieldid } = field;
      return files === undefined || isUntouched(files)
        ? field
        : { ...field, files: await step(files, String(fieldid)) };
    });
    return { ...row, fields: await Promise.all(fields) };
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
    const there = all.flatMap((field) => readValues(field, entry));
    const values = new Set(there.map((value) => JSON.stringify(value)));
    return fields.every((value) => values.has(JSON.stringify(value))) ? entry.timemodified : undefined;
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
  private async giveUp(row: AddonModDataOfflineAction, siteId: string): Promise<void> {
    const stored = await this.entries.findSame(row, siteId);
    const mayBeThere = stored?.action === 'add' && isWaiting(stored);
    await (mayBeThere ? this.deleteNew(stored, siteId) : this.discard(row, siteId));
  }
}

/** A field has one file at most. One of the site stays as it is there. */
function isUntouched(files: CoreRowFiles): boolean {
  const list = listFiles(files);
  return list.length > 0 && list.every(isSiteFile);
}
