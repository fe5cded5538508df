import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { formatBytes } from '@core/pipes/bytes-to-size';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import type { CoreFileEntry, CoreLocalFileEntry } from '@core/services/files.records';
import { isLargeTransfer } from '@core/services/large-transfer';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { CoreAcceptedTypes } from './accepted-types.service';
import { CoreChosenFiles } from './chosen-files.service';
import { CoreFileSources } from './file-sources.service';
import type { CoreFileLimits } from './fileuploader.records';
import { CoreFileUploaderProvider } from './fileuploader.service';
import { CoreUploadDialog } from './upload-dialog.service';

/** What the user is asked about uploads. */
@Injectable({ providedIn: 'root' })
export class CoreFileUploaderHelperProvider {
  private readonly acceptedTypes = inject(CoreAcceptedTypes);
  private readonly app = inject(CoreAppProvider);
  private readonly chosen = inject(CoreChosenFiles);
  private readonly dialog = inject(CoreUploadDialog);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sources = inject(CoreFileSources);
  private readonly storage = inject(FileStorage);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);

  /**
   * Lets the user choose or record a file. Fails with the reason when the limits refuse it. The file may still be on its
   * way to its place on the device: see `CoreChosenFiles`. It belongs to the account in which the user was asked.
   */
  selectFile(limits: CoreFileLimits = {}): Promise<CoreLocalFileEntry> {
    return this.chosen.whileChoosing(this.choose(limits));
  }

  /** The same for a file that the user has brought along. */
  async takeFile(file: File, limits: CoreFileLimits = {}): Promise<CoreLocalFileEntry> {
    this.checkConnection(limits.allowOffline);
    return this.keep(file, limits, this.sites.getCurrentSiteId());
  }

  /**
   * Resolves when the upload may go on, and fails when the user declines.
   *
   * @param size in bytes; -1 when it is not known
   * @param alwaysConfirm asks for small files too, though not when there is nothing to upload
   * @param allowOffline whether the upload may wait for a connection
   */
  async confirmUploadFile(size: number, alwaysConfirm = false, allowOffline = false): Promise<void> {
    this.checkConnection(allowOffline);
    const isSmall = size >= 0 && !isLargeTransfer(size, this.app.isNetworkAccessLimited());
    if (size === 0 || (isSmall && !alwaysConfirm) || !this.app.isOnline()) {
      return;
    }
    const question =
      size < 0
        ? this.lang.instant('core.fileuploader.confirmuploadunknownsize')
        : this.lang.instant('core.fileuploader.confirmuploadfile', { $a: this.formatSize(size) });
    await this.domUtils.showConfirm(question, undefined, this.lang.instant('core.fileuploader.upload'));
  }

  /** Uploads the files into one new draft area, while the user sees how far it is and can stop it. */
  uploadFiles(files: readonly CoreFileEntry[], siteId: string): Promise<number> {
    return this.dialog.follow((options) => this.uploader.uploadFiles(files, siteId, options));
  }

  private async choose(limits: CoreFileLimits): Promise<CoreLocalFileEntry> {
    this.checkConnection(limits.allowOffline);
    const siteId = this.sites.getCurrentSiteId();
    const types = this.acceptedTypes.read(limits.acceptedTypes);
    const taken = await this.sources.takeFile(types, limits.maxSize);
    return taken instanceof File
      ? this.keep(taken, limits, siteId)
      : this.keep(await this.storage.read(taken.fullPath), limits, siteId, taken.fullPath);
  }

  private async keep(file: File, limits: CoreFileLimits, siteId: string, from?: string): Promise<CoreLocalFileEntry> {
    const types = this.acceptedTypes.read(limits.acceptedTypes);
    const problem = this.uploader.isInvalidMimetype(types.mimetypes, file.name) ?? this.findTooLarge(file, limits);
    if (problem) {
      throw new CoreError('local', problem);
    }
    // Nobody would find it in the folder of a deleted account.
    await (siteId && this.sites.getSite(siteId));
    return this.chosen.keep(file, siteId, { name: this.acceptedTypes.fitName(types, file.name), from });
  }

  private checkConnection(allowOffline = false): void {
    if (!allowOffline && !this.app.isOnline()) {
      throw new CoreError('unreachable', this.lang.instant('core.networkerrormsg'));
    }
  }

  private findTooLarge({ name, size }: File, { maxSize = 0 }: CoreFileLimits): string | undefined {
    return maxSize > 0 && size > maxSize
      ? this.lang.instant('core.fileuploader.toolarge', {
          $a: { file: this.textUtils.escapeHTML(name), size: this.formatSize(maxSize) },
        })
      : undefined;
  }

  private formatSize(bytes: number): string {
    return formatBytes(bytes, this.lang);
  }
}
