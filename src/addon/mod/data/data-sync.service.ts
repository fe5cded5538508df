import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/nav-controller';
import type { CoreOfflineRow } from '@core/sync/offline-store';
import { type CoreFilesStep, CoreOfflineSync, type CoreWords, isRefused } from '@core/sync/offline-sync';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModDataOfflineProvider } from './data-offline.service';
import type { AddonModDataOfflineAction } from './data.records';
import { AddonModDataProvider } from './data.service';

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
    // With it go the files.
    await this.endDraft(row, siteId);
    this.domUtils.showToast('core.deleted', true);
    this.cron.hurry();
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

  protected override isFinal({ entryid }: AddonModDataOfflineAction): boolean {
    return entryid < 0;
  }

  override describe({ action, fields, words }: AddonModDataOfflineAction): CoreWords {
    return action === 'delete'
      ? { text: this.lang.instant('addon.mod_data.wantstodelete') }
      : { text: words, files: (fields ?? []).flatMap(({ files }) => listFiles(files)) };
  }

  protected override getForm(row: AddonModDataOfflineAction): CorePagePlace | undefined {
    const { action, courseid: courseId, cmid: id, name, entryid: entryId } = row;
    const params = { module: { id, name }, courseId, entryId };
    return action === 'delete' || !id ? undefined : { name: 'AddonModDataEditPage', params };
  }

  protected override async withFiles(
    row: AddonModDataOfflineAction,
    step: CoreFilesStep,
  ): Promise<AddonModDataOfflineAction> {
    if (row.action === 'delete' || !row.fields) {
      return row;
    }
    const fields = row.fields.map(async (field) =>
      field.files === undefined ? field : { ...field, files: await step(field.files, String(field.fieldid)) },
    );
    return { ...row, fields: await Promise.all(fields) };
  }

  protected override send(...sent: [AddonModDataOfflineAction, siteId: string, callid: string]): Promise<number> {
    return this.dataProvider.sendAction(...sent);
  }

  protected override async read(row: AddonModDataOfflineAction, siteId: string): Promise<number> {
    const { dataid, entryid, groupid, action } = row;
    await this.dataProvider.getEntries(dataid, groupid, undefined, siteId);
    const isThere = entryid > 0 && action !== 'delete';
    return isThere ? (await this.dataProvider.getEntry(dataid, entryid, siteId)).timemodified : 0;
  }
}
