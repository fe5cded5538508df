import { Component, booleanAttribute, computed, effect, inject, input, output, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { type CoreFileOwner, CoreSiteFileOpener } from '@core/filepool/site-file-opener.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { formatBytes } from '@core/pipes/bytes-to-size';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { getFileName, isLocalEntry, isSiteFile } from '@core/services/file-entries';
import type { CoreDownloadableFile, CoreFileEntry } from '@core/services/files.records';
import { CoreMimetypeUtilsProvider } from '@core/services/mimetype-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSpinner } from '@ionic/angular/ion-spinner';

/** The row of a file that belongs to an item: one of the site, or one that waits on this device to be sent. */
@Component({
  selector: 'core-file',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton, IonItem, IonLabel, IonSpinner],
  templateUrl: './file.html',
  styleUrl: './file-row.scss',
})
export class CoreFileComponent {
  readonly file = input.required<CoreFileEntry>();
  /** Under them the file pool keeps the file. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** Large sound and video is stored, too, instead of being played from the site. */
  readonly alwaysDownload = input(false, { transform: booleanAttribute });
  readonly canDelete = input(false, { transform: booleanAttribute });
  /** False for a file that exists only on the device. */
  readonly canDownload = input(true, { transform: booleanAttribute });
  readonly onDelete = output<void>();

  protected readonly fileName = computed(() => getFileName(this.file()));
  protected readonly fileIcon = computed(() => this.mimetypeUtils.getFileIcon(this.fileName()));
  protected readonly details = computed(() => this.describe());
  protected readonly isDownloading = computed(() => this.state() === CoreConstants.IN_PROGRESS);
  /** Whether the file pool holds a current copy. */
  protected readonly isDownloaded = computed(() => this.state() === CoreConstants.DOWNLOADED);
  protected readonly showDownload = computed(() => this.canDownload() && isSiteFile(this.file()));

  private readonly state = signal<CoreDownloadStatus>(CoreConstants.NOT_ON_DEVICE);
  /** The part that is fetched, from 0 to 1. */
  private readonly progress = signal(0);
  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly mimetypeUtils = inject(CoreMimetypeUtilsProvider);
  private readonly opener = inject(CoreSiteFileOpener);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly utils = inject(CoreUtilsProvider);

  constructor() {
    effect((onCleanup) => {
      const file = this.file();
      if (isSiteFile(file)) {
        const follower = this.filepool.onFileProgress(this.siteId, file.fileurl, (done) => this.follow(file, done));
        onCleanup(() => follower.off());
        void this.readState(file);
      }
    });
  }

  /** Opens the file when it is here; without `openAfterDownload` only fetches it, again when it is here already. */
  protected readonly download = action(async (openAfterDownload = false) => {
    const file = this.file();
    if (this.isDownloading()) {
      return;
    }
    try {
      if (isLocalEntry(file)) {
        await this.utils.openFile(file.toURL());
      } else if (!openAfterDownload) {
        await this.fetchAgain(file);
      } else {
        await this.opener.open(file, this.getOwner(), !this.alwaysDownload());
      }
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.filenotopened', true);
    }
  });

  private describe(): string {
    const { filesize = 0 } = this.file() as Partial<CoreDownloadableFile>;
    if (this.isDownloading()) {
      return this.lang.instant('core.percentagenumber', { $a: Math.floor(this.progress() * 100) });
    }
    if (this.state() === CoreConstants.STALE) {
      return this.lang.instant('core.newerfile');
    }
    return filesize ? formatBytes(filesize, this.lang) : '';
  }

  private getOwner(): CoreFileOwner {
    return { siteId: this.siteId, component: this.component(), componentId: this.componentId() };
  }

  private async fetchAgain(file: CoreDownloadableFile): Promise<void> {
    if (!this.app.isOnline()) {
      throw new CoreError('unreachable', this.lang.instant('core.networkerrormsg'));
    }
    await this.filepool.invalidateFileByUrl(this.siteId, file.fileurl);
    await this.opener.fetch(file, this.getOwner());
    // The older copy, which opens when the site is not reached, is not what was asked for.
    if ((await this.filepool.getFileState(this.siteId, file.fileurl, file.timemodified)) === CoreConstants.STALE) {
      throw new CoreError('unreachable', this.lang.instant('core.cannotconnect'));
    }
  }

  /** Others may download the file, too. */
  private follow(file: CoreDownloadableFile, done?: number): void {
    if (done === undefined) {
      void this.readState(file);
    } else {
      this.state.set(CoreConstants.IN_PROGRESS);
      this.progress.set(done);
    }
  }

  private async readState(file: CoreDownloadableFile): Promise<void> {
    const state = await this.filepool
      .getFileState(this.siteId, file.fileurl, file.timemodified)
      // Its account may have left.
      .catch(() => undefined);
    if (state && file === this.file()) {
      this.state.set(state);
    }
  }
}
