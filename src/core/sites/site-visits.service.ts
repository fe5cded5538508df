import { Injectable, inject } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from './sites.service';

/** Opens pages of the site on which the user changes something. Whoever returns finds it on all screens: see `CoreReading`. */
@Injectable({ providedIn: 'root' })
export class CoreSiteVisits {
  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly sites = inject(CoreSitesProvider);

  /** To be called right from a tap, or the browser opens no window. */
  async open(address: string): Promise<void> {
    if (!this.app.isOnline()) {
      return this.domUtils.showErrorModal('core.networkerrormsg', true);
    }
    try {
      await this.sites.getCurrentSite()!.openInBrowserWithAutoLoginIfSameSite(address);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.cannotconnect', true);
    }
  }
}
