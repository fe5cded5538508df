/*
 * Loads one waiting file, the list of accounts and the rest of the inbox together, then lets the
 * user store that file in an account or discard files. Either way the page closes itself, and its
 * destruction sets the inbox going again for the next file. The file is postponed as soon as it
 * has been read, so that this new round does not come back to it.
 */
import { Component, DestroyRef, type OnInit, inject, input, signal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreSiteListComponent } from '@core/components/site-list';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreFileProvider } from '@core/services/file.service';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { type CoreSiteListEntry, CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreSharedFilesHelperProvider } from '../sharedfiles-helper.service';
import { CoreSharedFilesProvider } from '../sharedfiles.service';

/** Asks which of several accounts gets a file that another app has handed over. */
@Component({
  selector: 'page-core-shared-files-choose-site',
  imports: [
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSiteListComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './choose-site.page.html',
  styleUrl: './choose-site.page.scss',
})
export class CoreSharedFilesChooseSitePage implements OnInit {
  readonly filePath = input('');

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly files = inject(CoreFileProvider);
  private readonly helper = inject(CoreSharedFilesHelperProvider);
  private readonly navCtrl = inject(CoreNavController);
  private readonly sharedFiles = inject(CoreSharedFilesProvider);
  private readonly sitesProvider = inject(CoreSitesProvider);

  protected readonly file = signal<CoreLocalFileEntry | undefined>(undefined);
  /** All that wait, with this one. */
  protected readonly waiting = signal<readonly CoreLocalFileEntry[]>([]);
  protected readonly sites = signal<readonly CoreSiteListEntry[]>([]);
  protected readonly loaded = signal(false);

  constructor() {
    // Others may have waited for this one.
    inject(DestroyRef).onDestroy(() => void this.helper.emptyInbox());
  }

  async ngOnInit(): Promise<void> {
    // Each part has its own fallback, so the failure of one does not reject the whole and the page
    // still leaves its loading state. The inbox has to be read before the call of postpone below,
    // because getInboxFiles leaves out postponed files and would miss this one.
    const [file, sites, waiting] = await Promise.all([
      this.files.getFile(this.filePath()).catch(() => undefined),
      this.sitesProvider.getSites().catch(() => []),
      this.sharedFiles.getInboxFiles().catch(() => []),
    ]);
    this.waiting.set(waiting);
    this.sites.set(sites);
    this.loaded.set(true);
    if (!file) {
      // Not awaited, so the page closes without waiting for the message.
      void this.domUtils.showErrorModal('core.sharedfiles.errorreadingfile', true);
      await this.navCtrl.pop();
      return;
    }
    this.file.set(file);
    // Who leaves without a choice is asked again at the next start.
    this.sharedFiles.postpone(file);
  }

  protected readonly storeInSite = action(async (siteId: string) => {
    // The helper reports a failure itself and returns normally, so the page closes in that case
    // too, and the file stays postponed in the inbox. The assertion relies on ngOnInit having
    // found the file.
    await this.helper.storeSharedFileInSite(this.file()!, siteId);
    await this.navCtrl.pop();
  });

  protected readonly discard = action(async (files: readonly CoreLocalFileEntry[]) => {
    await this.helper.discard(files);
    await this.navCtrl.pop();
  });
}
