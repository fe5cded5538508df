import { Component, inject, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { whenPageShows } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreBytesToSizePipe } from '@core/pipes/bytes-to-size';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreFileProvider } from '@core/services/file.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { settleAll } from '@core/services/settle-all';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { type CoreSiteListEntry, CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

interface SiteUsage extends CoreSiteListEntry {
  /** Bytes; missing until they are measured. */
  readonly spaceUsage?: number;
}

/** What the downloads of each account take on this device. The user can delete them. */
@Component({
  selector: 'page-core-settings-space-usage',
  imports: [
    CoreBytesToSizePipe,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './space-usage.page.html',
  styleUrl: './space-usage.page.scss',
})
export class CoreSettingsSpaceUsagePage {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly files = inject(CoreFileProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sitesProvider = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private measuring = Promise.resolve();

  protected readonly currentSiteId = this.sitesProvider.getCurrentSiteId();
  protected readonly sites = signal<readonly SiteUsage[]>([]);
  protected readonly totalUsage = signal(0);
  protected readonly freeSpace = signal(0);
  protected readonly usageLoaded = signal(false);

  constructor() {
    // Under another tab its user may have downloaded more.
    whenPageShows(() => void this.fetchData().then(() => this.usageLoaded.set(true)));
  }

  protected async refreshData(refresher: CoreRefresher): Promise<void> {
    await this.fetchData();
    await refresher.complete();
  }

  protected readonly deleteSiteFiles = action(async ({ id, fullName: fullname, siteName }: SiteUsage) => {
    // A family has several accounts at one school.
    const account = this.lang.instant('core.fullnameandsitename', { fullname, sitename: siteName });
    const question = this.lang.instant('core.settings.deletesitefiles', {
      sitename: this.textUtils.escapeHTML(account),
    });
    const title = this.lang.instant('core.settings.deletesitefilestitle');
    const verb = this.lang.instant('core.delete');
    if (!(await isConfirmed(this.domUtils.showConfirm(question, title, verb, { isLoss: true })))) {
      return;
    }
    try {
      const site = await this.sitesProvider.getSite(id);
      await site.deleteFolder();
      await settleAll([this.filepool.clearAllPackagesStatus(id), this.filepool.clearFilepool(id)]);
    } catch {
      void this.domUtils.showErrorModal('core.settings.errordeletesitefiles', true);
    }
    // An earlier measurement would come after this one.
    await this.measuring;
    const usage = await this.measure(id).catch(() => undefined);
    if (usage !== undefined) {
      this.updateSiteUsage(id, usage);
    }
  });

  /** What cannot be measured shows what is known. */
  private async fetchData(): Promise<void> {
    this.measuring = this.calculateSizeUsage().catch(() => undefined);
    await Promise.all([this.measuring, this.calculateFreeSpace()]);
  }

  private async calculateSizeUsage(): Promise<void> {
    const sites = await this.sitesProvider.getSortedSites();
    this.sites.set(sites);
    const usages = await Promise.all(
      sites.map(async ({ id }) => {
        const usage = await this.measure(id);
        this.setUsage(id, usage);
        return usage;
      }),
    );
    this.totalUsage.set(usages.reduce((sum, usage) => sum + usage, 0));
  }

  private async measure(siteId: string): Promise<number> {
    return (await this.sitesProvider.getSite(siteId)).getSpaceUsage();
  }

  private async calculateFreeSpace(): Promise<void> {
    this.freeSpace.set(this.files.isAvailable() ? await this.files.calculateFreeSpace().catch(() => 0) : 0);
  }

  /** What the site does not take any more is free. */
  private updateSiteUsage(siteId: string, newUsage: number): void {
    const { spaceUsage = 0 } = this.sites().find(({ id }) => id === siteId) ?? {};
    const freed = spaceUsage - newUsage;
    this.setUsage(siteId, newUsage);
    this.totalUsage.update((total) => total - freed);
    this.freeSpace.update((free) => free + freed);
  }

  private setUsage(siteId: string, spaceUsage: number): void {
    this.sites.update((sites) => sites.map((site) => (site.id === siteId ? { ...site, spaceUsage } : site)));
  }
}
