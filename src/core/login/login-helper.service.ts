import { Injectable, Injector, inject } from '@angular/core';
import type { IdentityProvider, PublicConfig } from '@contract/site';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CoreConfigConstants, type CoreFixedSite } from '@core/services/config-constants';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { isConfirmed } from '@core/services/is-confirmed';
import type { CoreSite } from '@core/sites/site';
import { CoreSiteClient } from '@core/sites/site-client.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { Windows } from '@platform/windows';
import type { CoreSignInGoal } from './after-sign-in.service';
import type { CoreBrowserSignInRequest } from './browser-sign-in.service';

const MAIN_MENU = 'CoreMainMenuPage';
const SITE = 'CoreLoginSitePage';
const RECONNECT = 'CoreLoginReconnectPage';
const SITE_POLICY = 'CoreLoginSitePolicyPage';
const LOGIN_PAGES = 'CoreLogin';
const EMAIL_SIGNUP = 'CoreLogin_emailSignup';
const WEB_SERVICES_OFF = 'enablewsdescription';
const WARNING_TIME = 4000;
/** Milliseconds that the reconnect page waits for the identity providers of a slow site. */
const CONFIG_WAIT = 3000;

/** The page that returns when the user has signed in again or accepted the policy. */
type WantedPage = Pick<CoreSignInGoal, 'pageName' | 'pageParams'>;

/** Leads the user into a site and back out of one. */
@Injectable({ providedIn: 'root' })
export class CoreLoginHelperProvider {
  private readonly sites = inject(CoreSitesProvider);
  private readonly client = inject(CoreSiteClient);
  private readonly navigation = inject(CoreNavigation);
  private readonly config = inject(CoreConfigConstants);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly windows = inject(Windows);
  private readonly injector = inject(Injector);
  private interrupting = false;

  async goToSiteInitialPage(): Promise<void> {
    await this.navigation.rootStack().setRoot(MAIN_MENU);
  }

  async goToAddSite(setRoot = false, showKeyboard = false): Promise<void> {
    const stack = this.navigation.rootStack();
    if (setRoot) {
      await stack.setRoot(SITE, { showKeyboard });
    } else {
      await stack.push(SITE, { showKeyboard });
    }
  }

  /** Gives up on the current site. */
  async leaveSite(): Promise<void> {
    try {
      await this.sites.logout();
    } catch (error) {
      void this.domUtils.showErrorModal(error);
    }
    await this.navigation.rootStack().setRoot('CoreLoginSitesPage');
  }

  /** When it answers true it opens the reconnect page, which returns to `page`. */
  isSiteLoggedOut(page?: string, params?: CorePageParams): boolean {
    const site = this.sites.getCurrentSite();
    if (!site?.isLoggedOut()) {
      return false;
    }
    void this.openReconnectPage(site, { pageName: page, pageParams: params });
    return true;
  }

  /** Opens the page in that site, making the site current first when it is not. */
  async redirect(page: string, params: CorePageParams | undefined, siteId: string): Promise<void> {
    const stack = this.navigation.rootStack();
    if (!((await stack.top()?.canLeave()) ?? true)) {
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
    if (!this.isSiteLoggedOut(MAIN_MENU, menuParams)) {
      await stack.setRoot(MAIN_MENU, menuParams);
    }
  }

  /** The site no longer takes the token: the user signs in again and comes back to the page that is open now. */
  async reconnect(siteId: string): Promise<void> {
    await this.interrupt(siteId, RECONNECT, (site, wanted) => this.openReconnectPage(site, wanted));
  }

  /** The site answers again once the user has accepted its policy; then the page that is open now returns. */
  async askForPolicy(siteId: string): Promise<void> {
    await this.interrupt(siteId, SITE_POLICY, (_, wanted) =>
      this.navigation.rootStack().setRoot(SITE_POLICY, { ...wanted }),
    );
  }

  /** Refusals come with a text of the site, except the one that speaks to its administrator. */
  async treatUserTokenError(siteUrl: string, error: unknown): Promise<void> {
    const isSwitchedOff = error instanceof CoreError && error.errorcode === WEB_SERVICES_OFF;
    await this.domUtils.showErrorModalDefault(
      isSwitchedOff ? this.lang.instant('core.login.webservicesnotenabled') : error,
      this.lang.instant('core.login.signinfailed', { $a: siteUrl }),
    );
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

  /** Answers false when the user declined or the site names no page to sign in on. */
  async confirmAndOpenBrowserForSSOLogin(
    siteUrl: string,
    service: string,
    launchUrl?: string,
    goal?: CoreSignInGoal,
  ): Promise<boolean> {
    if (!(await isConfirmed(this.domUtils.showConfirm(this.lang.instant('core.login.signininbrowser'))))) {
      return false;
    }
    const opened = await this.openBrowser({ ...goal, siteUrl, service, launchUrl });
    if (!opened) {
      void this.domUtils.showErrorModal(this.lang.instant('core.login.signinfailed', { $a: siteUrl }));
    }
    return opened;
  }

  /** Answers false when the site names no page to sign in on. */
  openBrowserForOAuthLogin(
    siteUrl: string,
    provider: IdentityProvider,
    launchUrl?: string,
    goal?: CoreSignInGoal,
  ): Promise<boolean> {
    const service = this.sites.determineService(siteUrl);
    return this.openBrowser({ ...goal, siteUrl, service, launchUrl, providerId: provider.id });
  }

  getValidIdentityProviders(config?: PublicConfig): IdentityProvider[] {
    return config?.identityproviders.filter(({ id, name }) => id && name) ?? [];
  }

  isFixedUrlSet(): boolean {
    return this.getFixedSites().length === 1;
  }

  hasSeveralFixedSites(): boolean {
    return this.getFixedSites().length > 1;
  }

  getFixedSites(): readonly CoreFixedSite[] {
    return this.config.values.sites;
  }

  isEmailSignupDisabled(config?: PublicConfig): boolean {
    return config?.disabledfeatures.split(',').includes(EMAIL_SIGNUP) ?? false;
  }

  async canRequestPasswordReset(siteUrl: string): Promise<boolean> {
    const { status } = await this.client.callOpen(siteUrl, 'core_auth_check_password_reset', {});
    return status;
  }

  /** The site's own pages help where the app cannot. */
  openForgottenPassword(address: string): void {
    try {
      this.windows.open(address);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  }

  private async openBrowser(request: CoreBrowserSignInRequest): Promise<boolean> {
    const { CoreBrowserSignIn } = await import('./browser-sign-in.service');
    try {
      return this.injector.get(CoreBrowserSignIn).open(request);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
      return true;
    }
  }

  /** Opens a page that stands in the way. Once, however many calls the site refuses meanwhile. */
  private async interrupt(
    siteId: string,
    page: string,
    open: (site: CoreSite, wanted: WantedPage) => Promise<void>,
  ): Promise<void> {
    const site = this.sites.getCurrentSite();
    if (site?.getId() !== siteId || this.interrupting || this.navigation.rootStack().top()?.name === page) {
      return;
    }
    this.interrupting = true;
    try {
      await open(site, this.openedPage());
    } finally {
      this.interrupting = false;
    }
  }

  private openedPage(): WantedPage {
    const stack = this.navigation.rootStack();
    const page = stack.top();
    const shown = stack.innermost().top();
    if (!page || !shown || page.name.startsWith(LOGIN_PAGES)) {
      return {};
    }
    return {
      pageName: page.name,
      pageParams: shown === page ? page.params : { redirectPage: shown.name, redirectParams: shown.params },
    };
  }

  private async openReconnectPage(site: CoreSite, wanted: WantedPage): Promise<void> {
    const loading = this.domUtils.showModalLoading();
    const siteConfig = await Promise.race([
      site.getPublicConfig().catch(() => undefined),
      new Promise<undefined>((resolve) => setTimeout(resolve, CONFIG_WAIT)),
    ]);
    loading.dismiss();
    if (this.sites.getCurrentSiteId() !== site.getId()) {
      return;
    }
    await this.navigation.rootStack().setRoot(RECONNECT, {
      siteId: site.getId(),
      siteUrl: site.getURL(),
      infoSiteUrl: site.getInfo()?.siteurl,
      siteConfig,
      ...wanted,
    });
  }
}
