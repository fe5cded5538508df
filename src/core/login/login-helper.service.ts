import { Injectable, Injector, inject } from '@angular/core';
import type { PublicConfig } from '@contract/site';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CoreGiven, CorePageName, CoreParamsOf } from '@core/navigation/pages';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import type { CoreSite } from '@core/sites/site';
import { type CoreLoginSiteCheckResult, CoreSitesProvider } from '@core/sites/sites.service';
import { loadCode } from '@platform/load-code';
import type { CoreSignInGoal } from './after-sign-in.service';

const MAIN_MENU = 'CoreMainMenuPage';
const SITE = 'CoreLoginSitePage';
const CREDENTIALS = 'CoreLoginCredentialsPage';
const RECONNECT = 'CoreLoginReconnectPage';
const SITE_POLICY = 'CoreLoginSitePolicyPage';
const EMAIL_SIGNUP = 'CoreLogin_emailSignup';
const WEB_SERVICES_OFF = 'enablewsdescription';
const WRONG_PASSWORD = 'invalidlogin';
const WARNING_TIME = 4000;
/** Milliseconds that the reconnect page waits for the identity providers of a slow site. */
const CONFIG_WAIT = 3000;

/** Leads the user into a site and back out of one. */
@Injectable({ providedIn: 'root' })
export class CoreLoginHelperProvider {
  private readonly sites = inject(CoreSitesProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly injector = inject(Injector);

  async goToSiteInitialPage(): Promise<void> {
    await this.navigation.rootStack().setRoot(MAIN_MENU);
  }

  isMainMenuOpen(): boolean {
    return this.navigation.rootStack().top()?.name === MAIN_MENU;
  }

  async goToAddSite(setRoot = false): Promise<void> {
    const stack = this.navigation.rootStack();
    await (setRoot ? stack.setRoot(SITE) : stack.pushOnce(SITE));
  }

  /**
   * Leads on from the check of a site to the user's name and password, or to the site's own page where it wants that.
   * `urlToOpen` is an address of the site that opens afterwards.
   */
  async goToCredentials(
    { siteUrl, code, warning, service, config }: CoreLoginSiteCheckResult,
    urlToOpen?: string,
  ): Promise<void> {
    this.showSiteWarning(warning);
    if (this.isSSOLoginNeeded(code)) {
      const { CoreBrowserSignIn } = await loadCode(() => import('./browser-sign-in.service'));
      const browser = this.injector.get(CoreBrowserSignIn);
      void browser.confirmAndOpenBrowserForSSOLogin(siteUrl, service, config?.launchurl, { urlToOpen });
      return;
    }
    const stack = this.navigation.rootStack();
    const shown = stack.top();
    if (shown?.name === CREDENTIALS && shown.params['siteUrl'] === siteUrl) {
      // A second one would hide what the visitor has typed.
      shown.keepParams({ urlToOpen });
    } else {
      await stack.push(CREDENTIALS, { siteUrl, siteConfig: config, urlToOpen });
    }
  }

  /**
   * Gives up on the current site. Answers false when the user wants to stay on an open page. Once the session has ended
   * anybody can do it, who neither sees these pages nor decides about what was written there: that is kept.
   */
  async leaveSite(): Promise<boolean> {
    const hasEnded = this.sites.getCurrentSite()?.hasEnded;
    if (!hasEnded && !(await this.navigation.leaveAll())) {
      return false;
    }
    try {
      await this.sites.logout();
    } catch (error) {
      void this.domUtils.showErrorModal(error);
    }
    await this.navigation.rootStack().setRoot('CoreLoginSitesPage');
    await (hasEnded && this.navigation.closeModals());
    return true;
  }

  /** Before a sign-in leads into an account, that one or a new one: nothing of another one stays open beside it. */
  async leaveOtherSite(siteId?: string): Promise<boolean> {
    const current = this.sites.getCurrentSiteId();
    return !current || current === siteId || this.leaveSite();
  }

  /**
   * Does more than it asks: when the current account is logged out, this leads its user to the reconnect page, which goes
   * on to `page`, and the caller opens nothing. Whoever only wants to know asks `isLoggedOut` of the site.
   */
  isSiteLoggedOut(page?: CorePageName, params?: CorePageParams): boolean {
    const site = this.sites.getCurrentSite();
    if (!site?.isLoggedOut()) {
      return false;
    }
    void this.openReconnectPage(site, { pageName: page, pageParams: params });
    return true;
  }

  /**
   * Opens the page in that site, making the site current first when it is not. In the current one it comes over the page
   * that the user sees, and all stays open. Right after a sign-in, when nothing is, the main menu shows it.
   */
  redirect<Name extends CorePageName>(
    page: Name,
    ...given: [...params: Partial<CoreGiven<Name>>, siteId: string]
  ): Promise<void>;
  async redirect(page: CorePageName, params: CorePageParams | undefined, siteId: string): Promise<void> {
    if (this.sites.isCurrentSite(siteId) && this.isMainMenuOpen()) {
      await this.navigation.currentStack().pushOnce(page, params);
      return;
    }
    const stack = this.navigation.rootStack();
    if (!(await this.navigation.leaveAll())) {
      return;
    }
    if (siteId === CoreConstants.NO_SITE_ID) {
      await stack.setRoot(page, params);
      return;
    }
    if (!this.sites.isCurrentSite(siteId)) {
      await this.sites.loadSite(siteId);
    }
    const menuParams = { redirectPage: page, redirectParams: params };
    const isReconnecting = this.isSiteLoggedOut(MAIN_MENU, menuParams);
    if (!isReconnecting) {
      await stack.setRoot(MAIN_MENU, menuParams);
    }
  }

  /** Asks a logged-out account for its password, another one to accept its policy, and opens the address in it. */
  async signInFor(siteId: string, urlToOpen: string): Promise<void> {
    if (!(await this.navigation.leaveAll())) {
      return;
    }
    await this.sites.loadSite(siteId);
    const site = await this.sites.getSite(siteId);
    if (site.isLoggedOut()) {
      await this.openReconnectPage(site, { urlToOpen });
    } else {
      await this.navigation.rootStack().setRoot(SITE_POLICY, { urlToOpen });
    }
  }

  /** Refusals come with a text of the site, except the one that speaks to its administrator. */
  async treatUserTokenError(siteUrl: string, error: unknown, passwordField?: HTMLElement): Promise<void> {
    const isSwitchedOff = CoreError.hasCode(error, WEB_SERVICES_OFF);
    await this.domUtils.showErrorModalDefault(
      isSwitchedOff ? this.lang.instant('core.login.webservicesnotenabled') : error,
      this.lang.instant('core.login.signinfailed', { $a: siteUrl }),
    );
    if (CoreError.hasCode(error, WRONG_PASSWORD)) {
      passwordField?.focus();
    }
  }

  /** What the site check found odd, a translation key. The dialog closes by itself. */
  showSiteWarning(warning?: string): void {
    if (warning) {
      void this.domUtils.showErrorModal(warning, true, WARNING_TIME);
    }
  }

  isSSOLoginNeeded(code: number): boolean {
    return code === CoreConstants.LOGIN_SSO_CODE || code === CoreConstants.LOGIN_SSO_INAPP_CODE;
  }

  isEmailSignupDisabled(config?: PublicConfig): boolean {
    return config?.disabledfeatures.split(',').includes(EMAIL_SIGNUP) ?? false;
  }

  /** The parameters of the reconnect page; nothing when the user has gone on to another account meanwhile. */
  async prepareReconnectPage(site: CoreSite): Promise<CoreParamsOf<typeof RECONNECT> | undefined> {
    const loading = this.domUtils.showModalLoading();
    const siteConfig = await Promise.race([
      site.getPublicConfig().catch(() => undefined),
      new Promise<undefined>((resolve) => setTimeout(resolve, CONFIG_WAIT)),
    ]);
    loading.dismiss();
    return this.sites.getCurrentSiteId() === site.getId()
      ? { siteId: site.getId(), siteUrl: site.getURL(), siteConfig }
      : undefined;
  }

  private async openReconnectPage(site: CoreSite, goal: CoreSignInGoal): Promise<void> {
    const params = await this.prepareReconnectPage(site);
    if (params) {
      await this.navigation.rootStack().setRoot(RECONNECT, { ...goal, ...params });
    }
  }
}
