import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreFarewellProvider } from '@core/sites/farewell.service';
import { type CoreSiteListEntry, CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnsentList } from '@core/sync/unsent-list.service';

/** Asks before an account goes from this device, and names the unsent work that goes with it. */
@Injectable({ providedIn: 'root' })
export class CoreDeleteQuestion {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly farewell = inject(CoreFarewellProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly unsent = inject(CoreUnsentList);

  /** Who deletes one of several accounts sees whose it is; without it the user logs out. */
  async isConfirmed(siteId: string, account?: CoreSiteListEntry): Promise<boolean> {
    const [question, verb] = account
      ? ['core.login.deletesitequestion', 'core.delete']
      : ['core.mainmenu.logoutquestion', 'core.mainmenu.logout'];
    const removal = account?.fullName
      ? this.lang.instant('core.login.confirmdeletesite', { sitename: this.textUtils.escapeHTML(this.name(account)) })
      : this.lang.instant('core.login.confirmdeleteaccount');
    const [browser, loss] = await Promise.all([this.describeBrowser(siteId), this.describeLoss(siteId)]);
    const text = removal + browser + loss;
    const options = { isLoss: loss !== '' };
    return isConfirmed(this.domUtils.showConfirm(text, this.lang.instant(question), this.lang.instant(verb), options));
  }

  private name({ fullName, siteName }: CoreSiteListEntry): string {
    return this.lang.instant('core.fullnameandsitename', { fullname: fullName, sitename: siteName });
  }

  /** Whoever uses the browser next would read there what the site shows this user. */
  private async describeBrowser(siteId: string): Promise<string> {
    const site = await this.sites.getSite(siteId).catch(() => undefined);
    const isSignedIn = site && this.farewell.leavesBrowserSignedIn(site);
    return isSignedIn ? `<p>${this.lang.instant('core.login.browserstaysloggedin')}</p>` : '';
  }

  /**
   * Each item once, with how much of it there is. Work that cannot be read may be there. Anybody can ask this of an account
   * that is logged out, who does not hear to whom its user writes.
   */
  private async describeLoss(siteId: string): Promise<string> {
    const warning = `<p>${this.lang.instant('core.mainmenu.unsentworkdeleted')}</p>`;
    const [site, items] = await Promise.all([this.sites.getSite(siteId), this.unsent.read(siteId)]).catch(() => []);
    if (!items?.length || site?.isLoggedOut()) {
      return items?.length === 0 ? '' : warning;
    }
    const names = items.map(({ name }) => this.textUtils.escapeHTML(name));
    const lines = [...new Set(names)].map((name) => {
      const { length } = names.filter((other) => other === name);
      return `<li>${length > 1 ? `${name} (${length})` : name}</li>`;
    });
    return `${warning}<ul>${lines.join('')}</ul>`;
  }
}
