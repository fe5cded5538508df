import { Injectable } from '@angular/core';
import type { MobilePlugin, PublicConfig, SiteInfo } from '@contract/site';
import type { CoreDatabase, CoreTableSchema } from '@core/services/database';
import type { CoreDemoSite } from '@core/services/config-constants';
import type { CoreSite } from './site';

export interface CoreSiteListEntry {
  id: string;
  siteUrl: string;
  fullName: string;
  siteName: string;
  avatar: string;
}

export interface CoreLoginSiteCheckResult extends Pick<MobilePlugin, 'code' | 'warning'> {
  siteUrl: string;
  service: string;
  config?: PublicConfig;
}

export interface CoreLoginTokenResult {
  token: string;
  siteUrl: string;
  privateToken: string;
}

/** The stored sites and the current one. */
@Injectable({ providedIn: 'root' })
export class CoreSitesProvider {
  checkSite!: (address: string, protocol?: string) => Promise<CoreLoginSiteCheckResult>;
  getUserToken!: (
    address: string,
    username: string,
    password: string,
    service?: string,
  ) => Promise<CoreLoginTokenResult>;
  getDemoSiteData!: (name: string) => CoreDemoSite | undefined;
  getSitePublicConfig!: (address: string) => Promise<PublicConfig>;

  newSite!: (address: string, token: string, privateToken?: string) => Promise<string>;
  loadSite!: (siteId: string) => Promise<void>;
  restoreSession!: () => Promise<void>;
  logout!: () => Promise<void>;
  deleteSite!: (siteId: string) => Promise<void>;
  setSiteLoggedOut!: (siteId: string, loggedOut: boolean) => Promise<void>;
  updateSiteToken!: (address: string, username: string, token: string, privateToken?: string) => Promise<void>;
  updateSiteInfo!: (siteId: string) => Promise<void>;
  updateSiteInfoByUrl!: (address: string, username: string) => Promise<void>;

  getSite!: (siteId?: string) => Promise<CoreSite>;
  getSiteDb!: (siteId?: string) => Promise<CoreDatabase>;
  getSiteHomeId!: (siteId?: string) => Promise<number>;
  getCurrentSite!: () => CoreSite | undefined;
  getCurrentSiteId!: () => string;
  getCurrentSiteUserId!: () => number;
  getCurrentSiteHomeId!: () => number;
  isLoggedIn!: () => boolean;
  isCurrentSite!: (site?: CoreSite | string) => boolean;
  hasSites!: () => Promise<boolean>;
  getSitesIds!: () => Promise<string[]>;
  getStoredCurrentSiteId!: () => Promise<string>;
  getSites!: (ids?: readonly string[]) => Promise<CoreSiteListEntry[]>;
  getSortedSites!: (ids?: readonly string[]) => Promise<CoreSiteListEntry[]>;
  getSiteIdsFromUrl!: (url: string, preferCurrent?: boolean, username?: string) => Promise<string[]>;
  isValidQuorvelVersion!: (info?: SiteInfo) => number;

  /** Adds tables that every site database holds from now on, those of sites already loaded too. */
  createTablesFromSchema!: (schemas: readonly CoreTableSchema[]) => void;
}
