import { Injectable, inject } from '@angular/core';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from './sites.service';

/** Milliseconds for which a silent site may hold the start. */
const PATIENCE = 5000;

/** What accounts lack that were stored by an earlier version. */
@Injectable({ providedIn: 'root' })
export class CoreSitesUpgrade {
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreSitesUpgrade');
  private readonly sites = inject(CoreSitesProvider);

  /** The first page needs that of the current site. The others come behind it. */
  async storeMissingConfigurations(): Promise<void> {
    const currentId = await this.sites.getStoredCurrentSiteId().catch(() => '');
    const ids = await this.sites.getSitesIds();
    if (currentId) {
      const patience = new Promise((resolve) => setTimeout(resolve, PATIENCE));
      await Promise.race([this.storeMissingConfiguration(currentId), patience]);
    }
    ids.filter((id) => id !== currentId).forEach((id) => void this.storeMissingConfiguration(id));
  }

  /** The app can no longer work with them. */
  async logOutLegacySites(): Promise<void> {
    for (const id of await this.sites.getSitesIds()) {
      const site = await this.sites.getSite(id);
      if (this.sites.isLegacyQuorvelByInfo(site.getInfo())) {
        await this.sites.setSiteLoggedOut(id, true);
      }
    }
  }

  /** The site's information is updated each time it opens, and its configuration with it. So a failure does no harm. */
  private async storeMissingConfiguration(id: string): Promise<void> {
    try {
      const site = await this.sites.getSite(id);
      const config = site.getStoredConfig() ? undefined : await this.sites.getSiteConfig(site);
      if (config) {
        await this.sites.setSiteConfig(site, config);
      }
    } catch (error) {
      this.logger.debug(`The configuration of site ${id} was not stored`, error);
    }
  }
}
