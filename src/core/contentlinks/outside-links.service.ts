import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { isAddressBelow } from '@core/sites/site-address';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreContentLinksHelperProvider } from './content-links-helper.service';

/** Opens addresses of a site that were tapped outside the app, such as in an e-mail. */
@Injectable({ providedIn: 'root' })
export class CoreOutsideLinks {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly lang = inject(CoreLangProvider);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);

  async open(url: string): Promise<void> {
    await this.init.whenFirstPageShows();
    try {
      await this.loginHelper.whenUninterrupted();
      if (!this.urlUtils.isHttpURL(url)) {
        await this.domUtils.showErrorModal('core.contentlinks.nolink', true);
      } else if (!(await this.linksHelper.handleLink(url)) && !(await this.signIn(url))) {
        await this.offerBrowser(url);
      }
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  }

  /** Answers false when the address belongs to no site of this app, or to one where the user has an account already. */
  private async signIn(url: string): Promise<boolean> {
    const site = this.loginHelper.getFixedSites().find((fixed) => isAddressBelow(url, fixed.url));
    if (!site || (await this.sites.getSiteIdsFromUrl(url)).length) {
      return false;
    }
    const loading = this.domUtils.showModalLoading();
    try {
      await this.loginHelper.goToCredentials(await this.sites.checkSite(site.url), url);
    } finally {
      loading.dismiss();
    }
    return true;
  }

  /** A browser opens windows only for a tap, and the user should see where the link leads. */
  private async offerBrowser(url: string): Promise<void> {
    const question = this.lang.instant('core.contentlinks.openinbrowser', { $a: this.textUtils.escapeHTML(url) });
    if (await isConfirmed(this.domUtils.showConfirm(question, undefined, this.lang.instant('core.openinbrowser')))) {
      this.utils.openInBrowser(url);
    }
  }
}
