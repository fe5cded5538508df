import { Injectable, inject } from '@angular/core';
import { CoreUploadDialog } from '@core/fileuploader/upload-dialog.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { getFileName } from '@core/services/file-entries';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreOfflineSync } from './offline-sync';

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
    sync: CoreOfflineSync<Row>,
    row: Row,
    file: CoreFileEntry,
    siteId: string,
    onClosed?: () => unknown,
  ): Promise<void> {
    try {
      await this.dialog.follow((upload) => sync.submit(row, siteId, { upload }), onClosed);
    } catch (error) {
      const isHere = this.sites.isCurrentSite(siteId);
      const { kind } = error as Partial<CoreError>;
      if (kind === 'refused') {
        await sync.keepRefused(row, error as CoreError, siteId);
      } else if (kind === 'cancelled' && !(isHere && (await this.confirmDeletion(file)))) {
        await sync.postpone(row, siteId);
      }
      // Another account hears nothing of it.
      throw isHere ? error : new CoreError('cancelled', '');
    }
  }

  confirmDeletion(file: CoreFileEntry): Promise<boolean> {
    const $a = this.textUtils.escapeHTML(getFileName(file));
    return this.domUtils.confirmLoss('core.confirmdeletefile', 'core.delete', { $a });
  }
}
