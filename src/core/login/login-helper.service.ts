import { Injectable, Injector, inject } from '@angular/core';
import type { AuthStatus, SignupProfileField } from '@contract/accounts';
import type { SiteWarning } from '@contract/common';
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
import { type CoreLoginSiteCheckResult, CoreSitesProvider } from '@core/sites/sites.service';
import { loadCode } from '@platform/load-code';
import { Windows } from '@platform/windows';
import type { CoreSignInGoal } from './after-sign-in.service';
import type { CoreBrowserSignInRequest } from './browser-sign-in.service';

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

/** What a step towards a new password came to. */
export type CoreLoginStatusResult = AuthStatus & { warnings?: SiteWarning[]; error?: string };

export interface CoreSignupCategory {
  readonly name: string;
  readonly fields: SignupProfileField[];
}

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
  private isLeaving = false;
  /** The last code that the site found right. It proves whose password is changed. */
  private checkedCode = '';

  async goToSiteInitialPage(): Promise<void> {
    await this.navigation.rootStack().setRoot(MAIN_MENU);
  }

  isMainMenuOpen(): boolean {
    return this.navigation.rootStack().top()?.name === MAIN_MENU;
  }

  async goToAddSite(setRoot = false, showKeyboard = false): Promise<void> {
    const stack = this.navigation.rootStack();
    if (setRoot) {
      await stack.setRoot(SITE, { showKeyboard });
    } else {
      await stack.push(SITE, { showKeyboard });
    }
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
      void this.confirmAndOpenBrowserForSSOLogin(siteUrl, service, config?.launchurl, { urlToOpen });
    } else {
      await this.navigation.rootStack().push(CREDENTIALS, { siteUrl, siteConfig: config, urlToOpen });
    }
  }

  /** Gives up on the current site. Answers false when the user wants to stay on an open page. */
  async leaveSite(): Promise<boolean> {
    this.isLeaving = true;
    const hasLeft = await this.navigation.leaveAll().finally(() => (this.isLeaving = false));
    if (!hasLeft) {
      return false;
    }
    try {
      await this.sites.logout();
    } catch (error) {
      void this.domUtils.showErrorModal(error);
    }
    await this.navigation.rootStack().setRoot('CoreLoginSitesPage');
    return true;
  }

  /** What open pages still save meanwhile may be refused, which must not bring back the page that the user closes. */
  isLeavingSite(): boolean {
    return this.isLeaving;
  }

  /** Before a sign-in leads into an account, that one or a new one: nothing of another one stays open beside it. */
  async leaveOtherSite(siteId?: string): Promise<boolean> {
    const current = this.sites.getCurrentSiteId();
    return !current || current === siteId || this.leaveSite();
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

  /**
   * Opens the page in that site, making the site current first when it is not. In the current one it comes over the page
   * that the user sees, and all stays open. Right after a sign-in, when nothing is, the main menu shows it.
   */
  async redirect(page: string, params: CorePageParams | undefined, siteId: string): Promise<void> {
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
    if (!this.isSiteLoggedOut(MAIN_MENU, menuParams)) {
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
    const isSwitchedOff = error instanceof CoreError && error.errorcode === WEB_SERVICES_OFF;
    await this.domUtils.showErrorModalDefault(
      isSwitchedOff ? this.lang.instant('core.login.webservicesnotenabled') : error,
      this.lang.instant('core.login.signinfailed', { $a: siteUrl }),
    );
    if (error instanceof CoreError && error.errorcode === WRONG_PASSWORD) {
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

  /** Answers false when the user declined or the site names no page to sign in on. */
  async confirmAndOpenBrowserForSSOLogin(
    siteUrl: string,
    service: string,
    launchUrl?: string,
    goal?: CoreSignInGoal,
  ): Promise<boolean> {
    const question = this.lang.instant('core.login.signininbrowser');
    if (!(await isConfirmed(this.domUtils.showConfirm(question, undefined, this.lang.instant('core.openinbrowser'))))) {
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

  /** The profile fields of the sign-up form by category, both in the order of the site. */
  formatProfileFieldsForSignup(profileFields: readonly SignupProfileField[]): CoreSignupCategory[] {
    const categories = new Map<number, CoreSignupCategory>();
    for (const field of profileFields) {
      const category = categories.get(field.categoryid) ?? { name: field.categoryname, fields: [] };
      category.fields.push(field);
      categories.set(field.categoryid, category);
    }
    return [...categories.values()];
  }

  /** What a field says of each validator that it fails, given the translation keys. */
  getErrorMessages(requiredKey?: string, emailKey?: string, patternKey?: string): Record<string, string> {
    const keys = { required: requiredKey, email: emailKey, pattern: patternKey };
    return Object.fromEntries(
      Object.entries(keys).flatMap(([validator, key]) => (key ? [[validator, this.lang.instant(key)]] : [])),
    );
  }

  /** The address at which a browser signs in and comes back to the app. */
  async prepareForSSOLogin(siteUrl: string, service: string, launchUrl: string): Promise<string> {
    const { CoreBrowserSignIn } = await loadCode(() => import('./browser-sign-in.service'));
    return this.injector.get(CoreBrowserSignIn).prepare({ siteUrl, service }, new URL(launchUrl));
  }

  async canRequestPasswordReset(siteUrl: string): Promise<boolean> {
    const { status } = await this.client.callOpen(siteUrl, 'core_auth_check_password_reset', {});
    return status;
  }

  /** One of the two is empty. */
  requestPasswordReset(siteUrl: string, username: string, email: string): Promise<CoreLoginStatusResult> {
    return this.client.callOpen(siteUrl, 'core_auth_start_password_reset', { username, email });
  }

  requestPasswordResetWithPhone(siteUrl: string, phone: string): Promise<CoreLoginStatusResult> {
    return this.client.callOpen(siteUrl, 'core_auth_start_phone_reset', { phone });
  }

  async requestCheckOTP(siteUrl: string, phone: string, code: string): Promise<CoreLoginStatusResult> {
    const answer = await this.client.callOpen(siteUrl, 'core_auth_check_phone_code', { phone, code });
    if (answer.status === 'codefound') {
      this.checkedCode = code;
    }
    return answer;
  }

  /** The site takes it together with the code that `requestCheckOTP` found right. */
  changeNewPassword(siteUrl: string, userid: number, password: string, phone: string): Promise<CoreLoginStatusResult> {
    const proof = { phone, code: this.checkedCode };
    return this.client.callOpen(siteUrl, 'core_auth_update_password', { userid, password, ...proof });
  }

  /** The site's own pages help where the app cannot. */
  openForgottenPassword(address: string): void {
    try {
      this.windows.open(address);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  }

  /** The parameters of the reconnect page; nothing when the user has gone on to another account meanwhile. */
  async prepareReconnectPage(site: CoreSite): Promise<CorePageParams | undefined> {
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

  private async openBrowser(request: CoreBrowserSignInRequest): Promise<boolean> {
    const { CoreBrowserSignIn } = await loadCode(() => import('./browser-sign-in.service'));
    try {
      return this.injector.get(CoreBrowserSignIn).open(request);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
      return true;
    }
  }

  private async openReconnectPage(site: CoreSite, goal: CoreSignInGoal): Promise<void> {
    const params = await this.prepareReconnectPage(site);
    if (params) {
      await this.navigation.rootStack().setRoot(RECONNECT, { ...goal, ...params });
    }
  }
}
