import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import { getFileName } from '@core/services/file-entries';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { type AddonFilesOfflineUpload, AddonFilesOfflineProvider } from './files-offline.service';
import { AddonFilesProvider } from './files.service';

/** Uploads private files, one after the other. */
@Injectable({ providedIn: 'root' })
export class AddonFilesSyncProvider extends CoreSyncServiceBase<AddonFilesOfflineUpload> {
  /** Event: files that waited have left. */
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_files_autom_synced';
  /** The private files are one item. */
  static readonly ID = 'my';

  private readonly provider = inject(AddonFilesProvider);

  constructor() {
    const store = inject(AddonFilesOfflineProvider);
    super('AddonFilesSyncProvider', 'addon.files.files', AddonFilesSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId(): string {
    return AddonFilesSyncProvider.ID;
  }

  /** The question before a log-out names what is lost by it: these, and no other private files. */
  protected override getName({ files }: AddonFilesOfflineUpload): string {
    return listFiles(files).map(getFileName).join(', ');
  }

  override getPage(): CorePagePlace {
    return { name: 'AddonFilesListPage', params: { root: 'my' } };
  }

  override describe({ files }: AddonFilesOfflineUpload): CoreWords {
    return { files: listFiles(files) };
  }

  protected override send({ files }: AddonFilesOfflineUpload, siteId: string, callid: string): Promise<void> {
    return this.provider.addFiles(files as number, siteId, callid);
  }

  protected override read(_row: AddonFilesOfflineUpload, siteId: string): Promise<unknown> {
    return Promise.all([this.provider.getFiles('my', undefined, siteId), this.provider.getSummary(siteId)]);
  }
}
