/*
 * Shows one folder of an account's shared files and keeps it up to date. The inputs give the site
 * and path to start with, while two linked signals hold what is shown, so that the user can move
 * on from there. loadFiles reads both signals and fills the list; the start, a refresh, a change
 * of site or folder and the event for a newly stored file lead to it. A deletion or a renaming
 * changes the list in place instead.
 */
import {
  Component,
  DestroyRef,
  type OnInit,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreSitePickerComponent } from '@core/components/forms/site-picker';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreLocalFileComponent } from '@core/components/local-file/local-file';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { latest } from '@core/services/latest';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreSharedFilesProvider } from '../sharedfiles.service';

/** The files that other apps have handed to an account: to manage them, or to pick one. */
@Component({
  selector: 'page-core-shared-files-list',
  imports: [
    CoreCloseButtonComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CoreLocalFileComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSitePickerComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './list.page.html',
  styleUrl: './list.page.scss',
})
export class CoreSharedFilesListPage implements OnInit {
  readonly siteId = input(inject(CoreSitesProvider).getCurrentSiteId());
  readonly mimetypes = input<readonly string[]>();
  readonly isModal = input(false, { transform: booleanAttribute });
  readonly manage = input(false, { transform: booleanAttribute });
  /** A tap hands the file to whoever opened the modal. */
  readonly pick = input(false, { transform: booleanAttribute });
  /** Below the site's folder of shared files. */
  readonly path = input('');

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly modal = inject(CoreModal, { optional: true });
  private readonly navCtrl = inject(CoreNavController);
  private readonly sharedFiles = inject(CoreSharedFilesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly shownPath = linkedSignal(() => this.path());
  private readonly latest = latest();

  /**
   * Follows the input until changeSite sets another site; a new input value would win again.
   */
  protected readonly shownSite = linkedSignal(() => this.siteId());
  /**
   * The last part of the path: 'a/b' gives 'b'. Splitting an empty path gives one empty part, so
   * the result is never undefined.
   */
  protected readonly folderName = computed(() => this.shownPath().split('/').at(-1)!);
  protected readonly files = signal<readonly CoreLocalFileEntry[]>([]);
  protected readonly filesLoaded = signal(false);

  constructor() {
    const observer = inject(CoreEventsProvider).on(CoreEventsProvider.FILE_SHARED, ({ siteId }) => {
      // Events of other sites are passed over, since their files are not on show.
      if (siteId === this.shownSite()) {
        void this.loadFiles();
      }
    });
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  ngOnInit(): void {
    void this.loadFiles();
  }

  protected async refreshFiles(refresher: CoreRefresher): Promise<void> {
    await this.loadFiles();
    await refresher.complete();
  }

  protected changeSite(siteId: string): void {
    // Set before showFolder, whose load reads the site too. The path goes back to the top, as a
    // folder of one site need not exist in another.
    this.shownSite.set(siteId);
    this.showFolder('');
  }

  protected readonly openFolder = action(async (name: string) => {
    const path = this.textUtils.concatenatePaths(this.shownPath(), name);
    // In a modal the same page moves on to the folder. Elsewhere a new page is pushed, and this
    // one keeps its own path and list.
    if (this.isModal()) {
      this.showFolder(path);
      return;
    }
    await this.navCtrl.push('CoreSharedFilesListPage', {
      path,
      manage: this.manage(),
      pick: this.pick(),
      siteId: this.shownSite(),
      mimetypes: this.mimetypes(),
      isModal: this.isModal(),
    });
  });

  /**
   * Outside a modal there is nothing to close and the call does nothing. Closing without a file
   * makes pickSharedFile fail as cancelled.
   */
  protected readonly closeModal = action((picked?: CoreLocalFileEntry) => this.modal?.close(picked));

  protected fileDeleted(file: CoreLocalFileEntry): void {
    // Entries are compared by identity. A reload makes new objects, so an entry from before it
    // matches nothing and the list keeps its contents.
    this.files.update((files) => files.filter((other) => other !== file));
  }

  protected fileRenamed(file: CoreLocalFileEntry, renamed: CoreLocalFileEntry): void {
    // The renamed entry keeps its place until the next load sorts the names again.
    this.files.update((files) => files.map((other) => (other === file ? renamed : other)));
  }

  private showFolder(path: string): void {
    this.shownPath.set(path);
    this.filesLoaded.set(false);
    void this.loadFiles();
  }

  /** The answer for a folder that the user has left meanwhile does not count. */
  private async loadFiles(): Promise<void> {
    await this.latest(
      () => this.sharedFiles.getSiteSharedFiles(this.shownSite(), this.shownPath(), this.mimetypes()),
      (files) => {
        this.files.set(files);
        this.filesLoaded.set(true);
      },
      (error) => {
        void this.domUtils.showErrorModal(error);
        // Set after a failure too, or the page would stay in its loading state.
        this.filesLoaded.set(true);
      },
    );
  }
}
