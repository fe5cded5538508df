import { Injectable, inject } from '@angular/core';
import type { CoreUploadOptions } from '@core/fileuploader/fileuploader.records';
import { CoreUploadDialog } from '@core/fileuploader/upload-dialog.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { getFileName } from '@core/services/file-entries';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreSyncServiceBase } from './sync-base';

/** Sends a file that may have been recorded for this, and be nowhere else, while its user sees how far it is. */
@Injectable({ providedIn: 'root' })
export class CoreWatchedUpload {
  private readonly dialog = inject(CoreUploadDialog);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  /**
   * Fails when the site refuses the row, which stays then, or when its user stops the upload.
   *
   * @param onClosed runs when the screen is free again, which may be long before the upload ends
   */
  async send<Row extends object>(
    sync: CoreSyncServiceBase<Row>,
    row: Row,
    file: CoreFileEntry,
    siteId: string,
    onClosed?: () => unknown,
  ): Promise<void> {
    const submit = async (upload?: CoreUploadOptions) => {
      // The one before may take long. A full device keeps nothing, which the next step tells.
      await sync.keepWaiting(row, siteId).catch(() => undefined);
      return sync.submit(row, siteId, { watch: upload && ((work) => work(upload)) });
    };
    // Nothing else sends it before its user knows what has become of it.
    const free = sync.hold(sync.store.nameRow(row));
    try {
      // The account may have been left while the file was chosen.
      await (this.sites.isCurrentSite(siteId) ? this.dialog.follow(submit, onClosed) : submit());
    } catch (error) {
      const { kind } = error as Partial<CoreError>;
      if (kind === 'refused') {
        await sync.keepRefused(row, error as CoreError, siteId);
      } else if (kind === 'cancelled' && this.sites.isCurrentSite(siteId)) {
        // Whoever stops an upload may want to have the file there later.
        await ((await this.confirmDeletion(file)) ? sync.withdraw(row, siteId) : sync.postpone(row, siteId));
      }
      this.sites.requireCurrentSite(siteId);
      throw error;
    } finally {
      free();
    }
  }

  /** @param isShown whether the user sees the page that shows what was refused, with the reason */
  tell(error: unknown, isShown: boolean, defaultError: string): void {
    if (!(isShown && CoreError.isRefusal(error))) {
      void this.domUtils.showErrorModalDefault(error, defaultError, true);
    }
  }

  confirmDeletion(file: CoreFileEntry): Promise<boolean> {
    const $a = this.textUtils.escapeHTML(getFileName(file));
    return this.domUtils.confirmLoss('core.confirmdeletefile', 'core.delete', { $a });
  }
}
