import { Injectable, inject } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from './sites.service';

/** Opens pages of the site on which the user changes something that the app shows. */
@Injectable({ providedIn: 'root' })
export class CoreSiteVisits {
  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly sites = inject(CoreSitesProvider);

  /**
   * To be called right from a tap, or the browser opens no window. `back` runs each time the user may have returned from
   * there, whatever they did, until `left`.
   */
  async open(address: string, back: () => Promise<void>, left: AbortSignal): Promise<void> {
    if (!this.app.isOnline()) {
      return this.domUtils.showErrorModal('core.networkerrormsg', true);
    }
    try {
      const { closed } = await this.sites.getCurrentSite()!.openInBrowserWithAutoLoginIfSameSite(address);
      void closed.then(() => (left.aborted ? undefined : back()));
      // Another service can cut the tie to its window, which then counts as closed while the user is there.
      const look = () => document.visibilityState === 'visible' && void back();
      document.addEventListener('visibilitychange', look, { signal: left });
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.cannotconnect', true);
    }
  }
}
