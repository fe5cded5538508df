import { Component, DestroyRef, type OnInit, computed, inject, input, signal, viewChild } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreWaitingNoteComponent } from '@core/components/unsent-work/waiting-note';
import { CoreFileUploaderHelperProvider } from '@core/fileuploader/fileuploader-helper.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { formatBytes } from '@core/pipes/bytes-to-size';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused, isWaiting } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import { CoreWatchedUpload } from '@core/sync/watched-upload.service';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import type { AddonFilesOfflineUpload } from '../files-offline.service';
import { AddonFilesSyncProvider } from '../files-sync.service';
import {
  type AddonFilesEntry,
  AddonFilesProvider,
  type AddonFilesRoot,
  type AddonFilesSummary,
} from '../files.service';

interface Shown {
  readonly root?: AddonFilesRoot;
  readonly files: readonly AddonFilesEntry[];
  /** Of the private files. */
  readonly summary?: AddonFilesSummary;
  readonly uploads: readonly CoreOfflineRow<AddonFilesOfflineUpload>[];
  /** Uploads that wait for their user. */
  readonly refused: readonly CoreRefusedWork[];
}

/** One folder of the private files or of those of the site. Each folder below it opens on a page of its own. */
@Component({
  selector: 'page-addon-files-list',
  imports: [
    CoreEmptyBoxComponent,
    CoreFileComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreRefusedWorkComponent,
    CoreTranslatePipe,
    CoreWaitingNoteComponent,
    IonContent,
    IonFab,
    IonFabButton,
  ],
  templateUrl: './list.page.html',
  styleUrl: './list.page.scss',
})
export class AddonFilesListPage implements OnInit {
  readonly title = input<string>();
  readonly root = input<AddonFilesRoot>();
  /** The link of the folder. It alone decides what is read. */
  readonly path = input<string>();

  private readonly files = inject(AddonFilesProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly nav = inject(CoreNavController);
  private readonly page = inject(CorePage);
  private readonly sites = inject(CoreSitesProvider);
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly sync = inject(AddonFilesSyncProvider);
  private readonly uploader = inject(CoreFileUploaderHelperProvider);
  private readonly uploads = inject(CoreWatchedUpload);
  private readonly screen = viewChild.required(IonContent);
  private readonly mayUpload = signal(false);

  protected readonly component = AddonFilesProvider.COMPONENT;
  protected readonly showPrivateFiles = signal(false);
  protected readonly showSiteFiles = signal(false);
  protected readonly chosenRoot = signal<AddonFilesRoot | undefined>(undefined);
  protected readonly showUpload = computed(() => this.mayUpload() && this.chosenRoot() === 'my');
  protected readonly content = new CoreContent<Shown>(
    () => this.readFolder(),
    { files: [], uploads: [], refused: [] },
    'addon.files.couldnotloadfiles',
  );
  protected readonly quota = computed(() => {
    const { summary } = this.content.value();
    const total = this.sites.getCurrentSite()?.getInfo()?.userquota;
    const write = (bytes: number) => formatBytes(bytes, this.lang);
    return total && summary?.filecount ? { used: write(summary.filesize), total: write(total) } : undefined;
  });
  protected readonly isWaiting = isWaiting;
  protected readonly listFiles = listFiles;
  protected readonly waitingItem = { sync: this.sync, id: AddonFilesSyncProvider.ID };
  protected readonly hasWaiting = computed(() => this.content.value().uploads.some(isWaiting));

  constructor() {
    this.setVisibility();
    const events = inject(CoreEventsProvider);
    const observers = [
      events.on(CoreEventsProvider.SITE_UPDATED, () => this.setVisibility(), this.siteId),
      events.on(AddonFilesSyncProvider.AUTO_SYNCED, () => void this.content.reading.catchUp(), this.siteId),
    ];
    inject(DestroyRef).onDestroy(() => observers.forEach((observer) => observer.off()));
  }

  ngOnInit(): void {
    if (!this.path()) {
      const first = this.showPrivateFiles() ? 'my' : this.showSiteFiles() ? 'site' : undefined;
      this.chosenRoot.set(this.root() ?? first);
    }
    if (this.path() || this.chosenRoot()) {
      void this.open();
    }
  }

  protected async rootChanged(area: HTMLSelectElement): Promise<void> {
    this.chosenRoot.set(area.value as AddonFilesRoot);
    await this.content.load();
    // When it did not come the list stays, and says what it shows.
    const { root } = this.content.value();
    if (root) {
      this.chosenRoot.set(root);
      area.value = root;
    }
  }

  protected refreshData(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, async () => {
      await this.send();
      await this.files.invalidate();
    });
  }

  protected readonly openFolder = action(({ link: path, filename: title }: AddonFilesEntry) =>
    this.nav.push('AddonFilesListPage', { path, title }),
  );

  protected readonly uploadFile = action(async () => {
    try {
      const file = await this.uploader.selectFile({ allowOffline: true });
      // Whoever goes back while it is on its way can add another one.
      void this.upload(file);
    } catch (error) {
      this.tell(error);
    }
  });

  protected readonly withdraw = action(async (upload: AddonFilesOfflineUpload, file: CoreFileEntry) => {
    if (await this.uploads.confirmDeletion(file)) {
      await this.sync.withdraw(upload, this.siteId);
      await this.content.load();
    }
  });

  private async open(): Promise<void> {
    await this.content.reading.afterSending(this.send());
    await this.content.load();
  }

  private async upload(file: CoreFileEntry): Promise<void> {
    const row = { timecreated: Date.now(), files: [file] };
    const show = () => void this.content.load();
    try {
      await this.uploads.send(this.sync, row, file, this.siteId, show);
    } catch (error) {
      this.tell(error);
      // There stands what was refused.
      void this.screen().scrollToTop();
    }
    show();
  }

  private tell(error: unknown): void {
    const isShown = this.page.visible() && this.chosenRoot() === 'my';
    this.uploads.tell(error, isShown, 'addon.files.erroruploadnotworking');
  }

  private send(): Promise<boolean> {
    return this.sync.syncStored(AddonFilesSyncProvider.ID, this.siteId).catch(() => false);
  }

  private setVisibility(): void {
    this.showPrivateFiles.set(this.files.canViewPrivateFiles());
    this.showSiteFiles.set(this.files.canViewSiteFiles());
    this.mayUpload.set(this.files.canUploadFiles());
  }

  private async readFolder(): Promise<Shown> {
    const root = this.chosenRoot();
    if (root !== 'my') {
      return { root, files: await this.files.getFiles(root, this.path()), uploads: [], refused: [] };
    }
    const stored = (await this.sync.getStored(AddonFilesSyncProvider.ID, this.siteId)).filter((row) => !isRefused(row));
    const [uploads, refused, files, summary] = await Promise.all([
      Promise.all(stored.map((row) => this.sync.store.readFiles(row))),
      this.sync.getRefused(AddonFilesSyncProvider.ID, this.siteId),
      this.files.getFiles(root),
      this.files.getSummary(),
    ]);
    void this.sync.showWarnings(AddonFilesSyncProvider.ID, this.siteId);
    return { root, files, summary, uploads, refused };
  }
}
