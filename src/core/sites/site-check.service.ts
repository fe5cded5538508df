import { Injectable, inject } from '@angular/core';
import type { PublicConfig } from '@contract/site';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreConstants } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import type { CoreSite } from './site';
import { CoreSiteClient, type CoreTokenAnswer } from './site-client.service';
import { CoreSitesFactoryProvider } from './sites-factory.service';
import type { CoreLoginSiteCheckResult, CoreLoginTokenResult } from './sites.records';
import { CoreSitesProvider } from './sites.service';

const WEB_SERVICES_OFF = 'enablewsdescription';
const OTHER_ADDRESS = 'requirecorrectaccess';
/** How some sites say that their web services are off, without a code. */
const WEB_SERVICES_OFF_TEXT = 'Web services must be enabled in Advanced features.';
const NEVER_WITH_WWW = /^(\[.*\]|[\d.]+|(.+\.)?localhost)$/;

/** Finds out whether an address is a site that the app can use, and gets the token of an account there. */
@Injectable({ providedIn: 'root' })
export class CoreSiteCheck {
  private readonly client = inject(CoreSiteClient);
  private readonly sites = inject(CoreSitesProvider);
  private readonly factory = inject(CoreSitesFactoryProvider);
  private readonly app = inject(CoreAppProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly config = inject(CoreConfigConstants);

  async checkSite(address: string, protocol?: string): Promise<CoreLoginSiteCheckResult> {
    const url = this.urlUtils.formatURL(address);
    if (!this.urlUtils.isHttpURL(url)) {
      throw this.createError('core.login.invalidsite');
    }
    this.requireNetwork();
    return this.checkSiteWithProtocol(url, protocol ?? this.getProtocol(url));
  }

  async checkSiteWithProtocol(address: string, protocol: string): Promise<CoreLoginSiteCheckResult> {
    const siteUrl = await this.findSite(address.replace(/^https?:\/\//i, protocol));
    const site = this.factory.makeSite('', siteUrl);
    const plugin = await site.checkLocalMobilePlugin();
    const service = plugin.service || this.config.values.wsservice;
    // Must follow `findSite`, since the key is the address that answered and not the one that was
    // typed. The entry stays even if reading the configuration fails afterwards.
    this.sites.services[siteUrl] = service;

    const signsInHere = ![CoreConstants.LOGIN_SSO_CODE, CoreConstants.LOGIN_SSO_INAPP_CODE].includes(plugin.code);
    // Where one signs in by one of the two SSO codes, the configuration is read only if the plugin
    // says `coreSupported`. Otherwise the result has none, and its switches are not looked at.
    const config = plugin.coreSupported || signsInHere ? await this.getConfig(site) : undefined;
    // A plugin code of 0 gives way to the login type of the configuration: 0 and a `typeoflogin`
    // of 1 give 1. Without a configuration it stays 0.
    return { siteUrl, code: plugin.code || (config?.typeoflogin ?? 0), warning: plugin.warning, service, config };
  }

  /** Fails when there is no site at the address, or one that wants to be called otherwise. */
  async siteExists(address: string): Promise<void> {
    const fields = { username: 'a', password: 'b', service: 'c' };
    const { error, errorcode } = await this.client.requestToken(address, this.app.isMobile() ? {} : fields);
    const code = error === WEB_SERVICES_OFF_TEXT ? WEB_SERVICES_OFF : errorcode;
    // Any other refusal, such as one for a wrong password, shows that a site is there, so the
    // made-up account does no harm.
    if (code === WEB_SERVICES_OFF || code === OTHER_ADDRESS) {
      const text = escapeHtml(error ?? '') || this.lang.instant('core.login.checksiteversion');
      throw new CoreError('refused', text, code);
    }
  }

  /**
   * Returns the address that gave the token, which can differ from the one passed in, so callers
   * must go on with the returned one.
   */
  async getUserToken(
    siteUrl: string,
    username: string,
    password: string,
    service = this.sites.determineService(siteUrl),
    isRetry = false,
  ): Promise<CoreLoginTokenResult> {
    this.requireNetwork();
    const answer = await this.client.requestToken(siteUrl, { username, password, service });
    if (answer.token) {
      return { token: answer.token, siteUrl, privateToken: answer.privatetoken ?? '' };
    }
    const otherAddress = this.toggleWWW(siteUrl);
    // `isRetry` ends this after one change of address. Otherwise two variants that each ask for
    // the other would call for ever. The service is passed along, so that it is not looked up
    // again for the other address.
    if (answer.errorcode === OTHER_ADDRESS && otherAddress && !isRetry) {
      return this.getUserToken(otherAddress, username, password, service, true);
    }
    throw this.readRefusal(answer);
  }

  /** The address that answers: the given one or its "www." variant. */
  private async findSite(address: string): Promise<string> {
    try {
      await this.siteExists(address);
      return address;
    } catch (error) {
      const variant = this.toggleWWW(address);
      // Where the web services are off, a site has answered, and its variant is not tried. After
      // any other failure it is, and if that fails as well, the caller gets the second error.
      if (!variant || (error as CoreError).errorcode === WEB_SERVICES_OFF) {
        throw error;
      }
      await this.siteExists(variant);
      return variant;
    }
  }

  /** Nothing when the site does not give its configuration. Fails when it says that the app is not wanted now. */
  private async getConfig(site: CoreSite): Promise<PublicConfig | undefined> {
    let config;
    try {
      config = await site.getPublicConfig();
    } catch (error) {
      if (error instanceof CoreError && error.available === 1) {
        throw error;
      }
      return undefined;
    }
    // These checks stand after the `try`, because its `catch` turns errors without `available` 1
    // into a missing configuration.
    if (!config.enablewebservices) {
      throw this.createError('core.login.webservicesnotenabled');
    }
    if (!config.enablemobilewebservice) {
      throw this.createError('core.login.mobileservicesnotenabled');
    }
    if (config.maintenanceenabled) {
      throw new CoreError('maintenance', this.lang.instant('core.sitemaintenance') + (config.maintenancemessage ?? ''));
    }
    return config;
  }

  /** Name and password go only where the build says, so that nobody can make the app fall back to http. */
  private getProtocol(address: string): string {
    const { sites } = this.config.values;
    const host = new URL(address).host;
    // `host` includes the port, so the same name on another port is no match. Without a match the
    // first site of the build decides, and without any site it is https. `canParse` comes first
    // because `new URL` throws on an unreadable address.
    const own = sites.find(({ url }) => URL.canParse(url) && new URL(url).host === host) ?? sites[0];
    return own?.url.startsWith('http://') ? 'http://' : 'https://';
  }

  /** Nothing for hosts that have no such variant. */
  private toggleWWW(address: string): string | undefined {
    return NEVER_WITH_WWW.test(new URL(address).hostname) ? undefined : this.urlUtils.addOrRemoveWWW(address);
  }

  private readRefusal({ error, errorcode }: CoreTokenAnswer): CoreError {
    return error
      ? new CoreError('refused', escapeHtml(error), errorcode)
      : this.createError('core.login.invalidaccount');
  }

  private requireNetwork(): void {
    if (!this.app.isOnline()) {
      throw new CoreError('unreachable', this.lang.instant('core.networkerrormsg'));
    }
  }

  private createError(key: string): CoreError {
    return new CoreError('refused', this.lang.instant(key));
  }
}
