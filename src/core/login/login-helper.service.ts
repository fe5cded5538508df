import { Injectable } from '@angular/core';
import type { IdentityProvider, PublicConfig } from '@contract/site';
import type { CoreFixedSite } from '@core/services/config-constants';
import type { CorePageParams } from '@core/navigation/page-registry';

/** Leads the user into a site and back out of one. */
@Injectable({ providedIn: 'root' })
export class CoreLoginHelperProvider {
  goToSiteInitialPage!: () => Promise<void>;
  goToAddSite!: (setRoot?: boolean, showKeyboard?: boolean) => Promise<void>;
  /** When it answers true it has opened the reconnect page, which returns to `page`. */
  isSiteLoggedOut!: (page?: string, params?: CorePageParams) => boolean;
  /** Opens the page in that site, making the site current first when it is not. */
  redirect!: (page: string, params: CorePageParams | undefined, siteId: string) => Promise<void>;

  treatUserTokenError!: (siteUrl: string, error: unknown) => Promise<void>;
  isSSOLoginNeeded!: (code: number) => boolean;
  /** Answers false when the user declined or the browser could not be opened. */
  confirmAndOpenBrowserForSSOLogin!: (
    siteUrl: string,
    typeOfLogin: number,
    service?: string,
    launchUrl?: string,
  ) => Promise<boolean>;
  getValidIdentityProviders!: (config?: PublicConfig) => IdentityProvider[];
  /** Answers false on bad data. */
  openBrowserForOAuthLogin!: (siteUrl: string, provider: IdentityProvider, launchUrl?: string) => boolean;
  isFixedUrlSet!: () => boolean;
  hasSeveralFixedSites!: () => boolean;
  getFixedSites!: () => readonly CoreFixedSite[];
  isEmailSignupDisabled!: (config?: PublicConfig) => boolean;
  canRequestPasswordReset!: (siteUrl: string) => Promise<boolean>;
  openForgottenPassword!: (siteUrl: string) => void;
}
