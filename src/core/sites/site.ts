import type { MobilePlugin, PublicConfig, SiteConfig, SiteInfo } from '@contract/site';
import type { SiteAnswer, SiteArgs, SiteFunctionName } from '@contract/functions';
import type { CoreDatabase } from '@core/services/database';
import type { OpenedWindow } from '@platform/windows';

export interface CoreReadOptions {
  /** Names the answer in the cache, so that it can be marked stale. */
  readonly cacheKey?: string;
  /** Any answer under the cache key will do, whatever the parameters. */
  readonly getCacheUsingCacheKey?: boolean;
  /** Takes the stored answer whatever its age. */
  readonly preferCache?: boolean;
}

export interface CoreWriteOptions {
  /** Made from the item's own key, so that a call sent twice is done once. */
  readonly callid?: string;
}

/** One stored site and user, with its own database and its cache of answers. */
export declare class CoreSite {
  id: string;
  token: string;
  privateToken: string;
  infos?: SiteInfo;

  getId(): string;
  setId(id: string): void;
  getURL(): string;
  getToken(): string;
  getPrivateToken(): string;
  isLoggedOut(): boolean;
  setLoggedOut(loggedOut: boolean): void;

  getInfo(): SiteInfo | undefined;
  setInfo(info: SiteInfo): void;
  fetchSiteInfo(): Promise<SiteInfo>;
  getUserId(): number;
  getSiteHomeId(): number;

  getStoredConfig(): SiteConfig | undefined;
  getStoredConfig(key: string): string | undefined;
  getConfig(): Promise<SiteConfig>;
  setConfig(config: SiteConfig): void;
  invalidateConfig(): Promise<void>;
  getPublicConfig(): Promise<PublicConfig>;
  wsAvailable(functionName: string): boolean;
  isFeatureDisabled(featureKey: string): boolean;
  isVersionGreaterEqualThan(releases: string | readonly string[]): boolean;
  checkLocalMobilePlugin(): Promise<MobilePlugin>;
  checkIfLocalMobileInstalledAndNotUsed(): Promise<void>;

  read<Name extends SiteFunctionName>(
    name: Name,
    args: SiteArgs<Name>,
    options?: CoreReadOptions,
  ): Promise<SiteAnswer<Name>>;
  write<Name extends SiteFunctionName>(
    name: Name,
    args: SiteArgs<Name>,
    options?: CoreWriteOptions,
  ): Promise<SiteAnswer<Name>>;
  invalidateWsCacheForKey(key: string): Promise<void>;
  invalidateWsCacheForKeyStartingWith(start: string): Promise<void>;

  canDownloadFiles(): boolean;
  canUploadFiles(): boolean;
  fixPluginfileURL(url: string): string;
  getSpaceUsage(): Promise<number>;
  deleteFolder(): Promise<void>;
  deleteDB(): Promise<void>;
  getDb(): CoreDatabase;

  containsUrl(url: string): boolean;
  openInBrowserWithAutoLogin(url: string): Promise<void>;
  openInBrowserWithAutoLoginIfSameSite(url: string): Promise<void>;
  openInAppWithAutoLogin(url: string): Promise<OpenedWindow>;
  getDocsUrl(page?: string): string;
}
