import { Injectable, inject } from '@angular/core';
import { CoreInterruptions } from '@core/login/interruptions.service';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { isAddressBelow } from '@core/sites/site-address';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreContentLinksHelperProvider } from './content-links-helper.service';

/** Opens addresses of a site that were tapped outside the app, such as in an e-mail. */
@Injectable({ providedIn: 'root' })
export class CoreOutsideLinks {
  private readonly constants = inject(CoreConfigConstants);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly interruptions = inject(CoreInterruptions);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);

  async open(url: string): Promise<void> {
    await this.init.whenFirstPageShows();
    try {
      await this.interruptions.whenOver();
      if (!this.urlUtils.isHttpURL(url)) {
        await this.domUtils.showErrorModal('core.contentlinks.nolink', true);
      } else if (await this.isOnlyForBrowser(url)) {
        await this.utils.openInBrowser(url);
      }
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  }

  private async isOnlyForBrowser(url: string): Promise<boolean> {
    const isTaken = (await this.linksHelper.handleLink(url)) || (await this.signIn(url));
    return !isTaken && this.linksHelper.offerBrowser(url);
  }

  /** Answers false when the address belongs to no site of this app, or to one where the user has an account already. */
  private async signIn(url: string): Promise<boolean> {
    const site = this.constants.values.sites.find((fixed) => isAddressBelow(url, fixed.url));
    if (!site || (await this.sites.getSiteIdsFromUrl(url)).length) {
      return false;
    }
    const loading = this.domUtils.showModalLoading();
    try {
      const check = await this.sites.checkSite(site.url);
      if (await this.loginHelper.leaveOtherSite()) {
        await this.loginHelper.goToCredentials(check, url);
      }
    } finally {
      loading.dismiss();
    }
    return true;
  }
}
