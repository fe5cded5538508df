import { Component, DestroyRef, inject, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { type CoreSiteListEntry, CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCronDelegate } from '@core/sync/cron-delegate.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreSettingsHelperProvider } from '../settings-helper.service';
import { CoreSettingsUnsentListComponent } from './unsent-list';

/** When the app may synchronise, and a button for each account that does it now. */
@Component({
  selector: 'page-core-settings-synchronization',
  imports: [
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSettingsUnsentListComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    IonSpinner,
  ],
  templateUrl: './synchronization.page.html',
})
export class CoreSettingsSynchronizationPage {
  private readonly config = inject(CoreConfigProvider);
  private readonly cron = inject(CoreCronDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly helper = inject(CoreSettingsHelperProvider);
  private readonly sitesProvider = inject(CoreSitesProvider);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly currentSiteId = this.sitesProvider.getCurrentSiteId();
  protected readonly sites = signal<readonly CoreSiteListEntry[]>([]);
  protected readonly sitesLoaded = signal(false);
  protected readonly syncOnlyOnWifi = signal(false);

  constructor() {
    const observer = inject(CoreEventsProvider).on(CoreEventsProvider.SITE_UPDATED, ({ siteId }) =>
      this.updateSite(siteId!),
    );
    this.destroyRef.onDestroy(() => observer.off());
    void this.load();
  }

  protected isSynchronizing(siteId: string): boolean {
    return this.helper.getSiteSyncPromise(siteId) !== undefined;
  }

  /** Several accounts may synchronise at the same time. */
  protected synchronize(siteId: string): void {
    void this.runSync(siteId);
  }

  protected async syncOnlyOnWifiChanged(enabled: boolean): Promise<void> {
    this.syncOnlyOnWifi.set(enabled);
    await this.config.set(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, Number(enabled));
    this.cron.hurry();
  }

  private async load(): Promise<void> {
    const [sites, onlyOnWifi] = await Promise.all([
      this.sitesProvider.getSortedSites().catch(() => []),
      this.config.get(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, 1).catch(() => 0),
    ]);
    this.sites.set(sites);
    this.syncOnlyOnWifi.set(onlyOnWifi === 1);
    this.sitesLoaded.set(true);
  }

  private async runSync(siteId: string): Promise<void> {
    try {
      await this.helper.synchronizeSite(siteId);
    } catch (error) {
      if (!this.destroyRef.destroyed) {
        await this.domUtils.showErrorModalDefault(error, 'core.settings.errorsyncsite', true);
      }
    }
  }

  private async updateSite(siteId: string): Promise<void> {
    const site = await this.sitesProvider.getSite(siteId).catch(() => undefined);
    const info = site?.getInfo();
    if (info) {
      const names = { siteUrl: info.siteurl, siteName: info.sitename, fullName: info.fullname };
      this.sites.update((sites) => sites.map((entry) => (entry.id === siteId ? { ...entry, ...names } : entry)));
    }
  }
}
