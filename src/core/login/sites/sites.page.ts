import { Component, OnInit, inject, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { type CoreSiteListEntry, CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { CoreDeleteQuestion } from '../delete-question.service';
import { CoreLoginHelperProvider } from '../login-helper.service';

/** The accounts stored on this device: the user enters one, adds another, or deletes one. */
@Component({
  selector: 'page-core-login-sites',
  imports: [
    CoreExternalContentDirective,
    CoreIconComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    IonFab,
    IonFabButton,
  ],
  templateUrl: './sites.page.html',
  styleUrl: './sites.page.scss',
})
export class CoreLoginSitesPage implements OnInit {
  private readonly sitesProvider = inject(CoreSitesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly deleteQuestion = inject(CoreDeleteQuestion);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreLoginSitesPage');

  protected readonly counters = inject(CoreUnreadCounters);
  protected readonly sites = signal<readonly CoreSiteListEntry[]>([]);
  protected readonly showDelete = signal(false);

  async ngOnInit(): Promise<void> {
    void this.counters.load();
    const sites = await this.sitesProvider.getSortedSites().catch(() => []);
    this.sites.set(sites.map((site) => ({ ...site, siteUrl: site.siteUrl.replace(/^https?:\/\//, '') })));
  }

  protected toggleDelete(): void {
    this.showDelete.update((showDelete) => !showDelete);
  }

  protected readonly login = action(async (siteId: string) => {
    const loading = this.domUtils.showModalLoading();
    try {
      await this.sitesProvider.loadSite(siteId);
      const isReconnecting = this.loginHelper.isSiteLoggedOut();
      if (!isReconnecting) {
        await this.loginHelper.goToSiteInitialPage();
      }
    } catch (error) {
      this.logger.error(`Error loading site ${siteId}`, error);
      void this.domUtils.showErrorModalDefault(error, 'core.login.errorloadingsite', true);
    } finally {
      loading.dismiss();
    }
  });

  protected readonly deleteSite = action(async (site: CoreSiteListEntry) => {
    if (!(await this.deleteQuestion.isConfirmed(site.id, site))) {
      return;
    }
    try {
      await this.sitesProvider.deleteSite(site.id);
    } catch (error) {
      this.logger.error(`Error deleting site ${site.id}`, error);
      await this.domUtils.showErrorModalDefault(error, 'core.login.errordeletesite', true);
      return;
    }
    this.sites.update((sites) => sites.filter(({ id }) => id !== site.id));
    this.showDelete.set(false);
    if (!(await this.sitesProvider.hasSites())) {
      await this.loginHelper.goToAddSite(true);
    }
  });

  protected readonly add = action(async () => {
    await this.loginHelper.goToAddSite();
  });
}
