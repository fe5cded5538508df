import { Injectable, Injector, inject } from '@angular/core';
import type { PublicConfig, SiteConfig, SiteInfo } from '@contract/site';
import { CoreLangProvider } from '@core/lang/lang.service';
import { type CoreDemoSite, CoreConfigConstants } from '@core/services/config-constants';
import type { CoreDatabase, CoreTableSchema } from '@core/services/database';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { tryToStore } from '@platform/device-error';
import { loadCode, loadQuietly } from '@platform/load-code';
import { VisitStore } from '@platform/visit-store';
import type { CoreSite } from './site';
import { isSameAddress } from './site-address';
import type { CoreSiteCheck } from './site-check.service';
import { CoreSiteClock } from './site-clock.service';
import { createSiteId } from './site-id';
import { compareListEntries, createListEntry } from './site-list';
import { INVALID_VERSION, LEGACY_APP_VERSION, judgeVersion } from './site-version';
import { CoreSitesFactoryProvider } from './sites-factory.service';
import type {
  CoreIncompleteProfile,
  CoreLoginSiteCheckResult,
  CoreLoginTokenResult,
  CoreSiteListEntry,
  CoreSiteRow,
  LeftSession,
} from './sites.records';
import { CoreStoredSites } from './stored-sites.service';

export type { CoreLoginSiteCheckResult, CoreLoginTokenResult, CoreSiteListEntry } from './sites.records';

/** Milliseconds in which the page for the password shows. */
const HEAD_START = 1000;
/** Milliseconds that whoever deletes an account waits for what is neither its database nor its files. */
const PATIENCE = 2000;

/** The stored sites and the current one. */
@Injectable({ providedIn: 'root' })
export class CoreSitesProvider {
  /** Names of the web services that site checks have found, by site address. */
  readonly services: Record<string, string> = {};

  private readonly stored = inject(CoreStoredSites);
  private readonly factory = inject(CoreSitesFactoryProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly events = inject(CoreEventsProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly config = inject(CoreConfigConstants);
  private readonly lang = inject(CoreLangProvider);
  private readonly visit = inject(VisitStore);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreSitesProvider');
  /** For services that stand on this one. */
  private readonly injector = inject(Injector);

  private readonly sites = new Map<string, CoreSite>();
  /** Accounts that were deleted. Work still under way finds them no more: it brings no file back, and tells nobody. */
  private readonly gone = new Set<string>();
  private readonly siteTablesSchemas: CoreTableSchema[] = [];
  private currentSite?: CoreSite;
  private sessionRestored = false;
  private loads = 0;

  constructor() {
    this.events.on(CoreEventsProvider.SESSION_EXPIRED, ({ siteId }) => this.lock(siteId!));
  }

  async checkSite(address: string, protocol?: string): Promise<CoreLoginSiteCheckResult> {
    return (await this.getSiteCheck()).checkSite(address, protocol);
  }

  async getUserToken(
    address: string,
    username: string,
    password: string,
    service?: string,
  ): Promise<CoreLoginTokenResult> {
    return (await this.getSiteCheck()).getUserToken(address, username, password, service);
  }

  /** The web service that the app uses with this site. */
  determineService(address: string): string {
    return (
      this.services[address.replace('https://', 'http://')] ??
      this.services[address.replace('http://', 'https://')] ??
      this.config.values.wsservice
    );
  }

  getDemoSiteData(name: string): CoreDemoSite | undefined {
    const sites = this.config.values.demo_sites;
    return Object.hasOwn(sites, name) ? sites[name] : undefined;
  }

  getSitePublicConfig(address: string): Promise<PublicConfig> {
    return this.factory.makeSite('', address).getPublicConfig();
  }

  /** True, or the text that asks the user to complete the profile on the site. */
  validateSiteInfo({ firstname, lastname, siteurl }: SiteInfo): true | CoreIncompleteProfile {
    if (firstname && lastname) {
      return true;
    }
    const address = this.injector.get(CoreTextUtilsProvider).escapeHTML(siteurl);
    return { error: 'core.requireduserdatamissing', params: { $a: `<a href="${address}" core-link>${address}</a>` } };
  }

  /** 1 for a site that this app can work with, 0 for one of an earlier generation, else -1. */
  isValidQuorvelVersion(info?: Partial<SiteInfo>): number {
    return judgeVersion(info);
  }

  isLegacyQuorvelByInfo(info?: Partial<SiteInfo>): boolean {
    return judgeVersion(info) === LEGACY_APP_VERSION;
  }

  /** Stores the account to which the token belongs and makes it current. */
  async newSite(address: string, token: string, privateToken = ''): Promise<string> {
    const site = this.factory.makeSite('', address, token, undefined, privateToken);
    const info = await site.fetchSiteInfo();
    this.refuseOldVersion(info);
    site.setInfo(info);
    const config = await this.getSiteConfig(site);
    if (config) {
      site.setConfig(config);
    }
    const id = await this.findId(address, info);
    site.setId(id);
    this.keep(site);
    this.setCurrentSite(site);
    await this.showFailure(this.addSite(id, address, token, info, privateToken, config));
    this.events.trigger(CoreEventsProvider.SITE_ADDED, {}, id);
    await this.login(id);
    return id;
  }

  /** Replaces a row with the same id. */
  addSite(
    id: string,
    siteUrl: string,
    token: string,
    info: SiteInfo,
    privateToken = '',
    config?: SiteConfig,
  ): Promise<void> {
    this.gone.delete(id);
    const texts = { info: JSON.stringify(info), config: config ? JSON.stringify(config) : '' };
    return this.stored.add({ id, siteUrl, token, privateToken, ...texts, loggedOut: 0 });
  }

  /** Nothing when the site does not offer its configuration. */
  async getSiteConfig(site: CoreSite): Promise<SiteConfig | undefined> {
    return site.wsAvailable('tool_mobile_get_config') ? site.fetchConfig() : undefined;
  }

  /** Resolves once the site is current. What the site has to say comes later. */
  async loadSite(siteId: string): Promise<void> {
    this.logger.debug(`Load site ${siteId}`);
    const site = await this.getSite(siteId);
    const left = this.currentSite;
    if (left && left !== site) {
      // On a full device, too, the other account opens.
      await tryToStore(this.lockIfWanted(left));
    }
    site.forgetInterruptions();
    this.setCurrentSite(site);
    await this.login(siteId);
    void this.checkSession(site);
  }

  /** Makes that site the one with which the app starts. */
  async login(siteId: string): Promise<void> {
    await this.showFailure(this.stored.setCurrentId(siteId));
    this.events.trigger(CoreEventsProvider.LOGIN, {}, siteId);
  }

  /** Goes on in the site that was current when the app was closed. Once; a second call fails. */
  restoreSession(): Promise<void> {
    if (this.sessionRestored) {
      return Promise.reject();
    }
    this.sessionRestored = true;
    return this.loadLastSite();
  }

  async logout(): Promise<void> {
    const site = this.currentSite;
    if (!site) {
      return;
    }
    this.setCurrentSite(undefined);
    try {
      await this.lockIfWanted(site).finally(() => this.stored.clearCurrentId());
    } finally {
      this.events.trigger(CoreEventsProvider.LOGOUT, {}, site.getId());
    }
  }

  /**
   * Deletes the account with its database and files from this device. It is closed first, so that nobody gets in when the app
   * is closed before all is gone; the next start deletes the rest.
   */
  async deleteSite(siteId: string): Promise<void> {
    this.logger.debug(`Delete site ${siteId}`);
    // What was typed here for another account may name its user.
    this.visit.clear();
    const site = await this.getSite(siteId);
    const session = endSession(site);
    if (!(await tryToStore(this.stored.close(session, true)))) {
      // A full device has room for that once the files are gone.
      await site.deleteAllFiles();
      await this.stored.close(session, true);
    }
    site.setLoggedOut(true);
    if (this.currentSite === site) {
      this.setCurrentSite(undefined);
      this.events.trigger(CoreEventsProvider.LOGOUT, {}, siteId);
    }
    this.gone.add(siteId);
    this.sites.delete(siteId);
    this.sayFarewell(session);
    try {
      await site.deleteData();
      await Promise.race([this.forgetAccount(site), new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
    } catch (error) {
      this.logger.warn('The next start deletes what is left of an account', error);
    }
  }

  /** Marking the site clears its tokens, and ends them on the site. */
  async setSiteLoggedOut(siteId: string, loggedOut: boolean): Promise<void> {
    const site = await this.getSite(siteId);
    site.setLoggedOut(loggedOut);
    if (!loggedOut) {
      await this.stored.update(siteId, { loggedOut: 0 });
      return;
    }
    const session = endSession(site);
    site.token = site.privateToken = '';
    site.hasEnded = false;
    await this.stored.close(session, false).finally(() => this.sayFarewell(session));
  }

  /**
   * After a new sign-in in the account, into which only its own user gets: in a browser anybody may be signed in, and schools
   * give the names of users to others later. The site may have taken long: what is wanted no more is refused, too. The account
   * stays as it is then, and the token ends on the site.
   */
  async renewToken(
    siteId: string,
    token: string,
    privateToken?: string,
    address?: string,
    isWanted: () => boolean = () => true,
  ): Promise<void> {
    const site = await this.getSite(siteId);
    const visitor = this.factory.makeSite('', address ?? site.getURL(), token);
    const user = await visitor.fetchSiteInfo().catch(() => visitor.fetchSiteInfo());
    const owner = site.getInfo();
    const isOthers = owner && !isSameUser(owner, user);
    if (isOthers || !isWanted()) {
      this.sayFarewell(endSession(visitor), 'endUnused');
      throw isOthers
        ? this.createError('core.login.otheraccount', { $a: escapeHtml(owner.fullname) })
        : new CoreError('cancelled', '');
    }
    await this.updateSiteTokenBySiteId(siteId, token, privateToken, address);
  }

  /** With the address that gave the token: the site may have moved. */
  async updateSiteTokenBySiteId(siteId: string, token: string, privateToken = '', address?: string): Promise<void> {
    const site = await this.getSite(siteId);
    const replaced = endSession(site);
    site.setURL(address ?? site.getURL());
    site.token = token;
    site.privateToken = privateToken;
    site.setLoggedOut(false);
    site.hasEnded = false;
    site.forgetInterruptions();
    await this.showFailure(this.stored.update(siteId, { siteUrl: site.getURL(), token, privateToken, loggedOut: 0 }));
    this.sayFarewell(replaced, 'endUnused');
  }

  /** Keeps what was read of the site, also for the next start. */
  async setSiteConfig(site: CoreSite, config: SiteConfig): Promise<void> {
    site.setConfig(config);
    await tryToStore(this.stored.update(site.getId(), { config: JSON.stringify(config) }));
  }

  /** Reads information and configuration of the site again. */
  async updateSiteInfo(siteId: string): Promise<void> {
    const site = await this.getSite(siteId);
    const info = await site.fetchSiteInfo();
    site.setInfo(info);
    if (this.isLegacyQuorvelByInfo(info)) {
      throw this.createError('core.login.legacyquorvelversion');
    }
    const config = await this.getSiteConfig(site).catch(() => undefined);
    if (config) {
      site.setConfig(config);
    }
    const values = { info: JSON.stringify(info), loggedOut: Number(site.isClosed()) };
    try {
      await tryToStore(this.stored.update(siteId, config ? { ...values, config: JSON.stringify(config) } : values));
    } finally {
      this.events.trigger(CoreEventsProvider.SITE_UPDATED, {}, siteId);
    }
  }

  /** The current site without an id. */
  async getSite(siteId?: string): Promise<CoreSite> {
    if (siteId && this.gone.has(siteId)) {
      throw new CoreError('cancelled', '');
    }
    const site = siteId ? this.sites.get(siteId) : this.currentSite;
    if (site) {
      return site;
    }
    if (!siteId) {
      // Whoever has left the account waits for nothing there.
      throw new CoreError('cancelled', '');
    }
    const row = await this.stored.getRow(siteId);
    if (!row) {
      throw this.createError('core.sitenotstored');
    }
    return this.makeSiteFromSiteListEntry(row);
  }

  /** Whether the app has dealt with the account since its start. It may have gone again, or be going. */
  isKnown(siteId: string): boolean {
    return this.sites.has(siteId) || this.gone.has(siteId);
  }

  /** For whatever is kept beside the account: what comes late of one that was deleted is no longer kept. */
  hasLeft(siteId: string): boolean {
    return this.gone.has(siteId);
  }

  async getSiteDb(siteId?: string): Promise<CoreDatabase> {
    return (await this.getSite(siteId)).getDb();
  }

  async getSiteHomeId(siteId?: string): Promise<number> {
    return (await this.getSite(siteId)).getSiteHomeId();
  }

  getCurrentSite(): CoreSite | undefined {
    return this.currentSite;
  }

  getCurrentSiteId(): string {
    return this.currentSite?.getId() ?? '';
  }

  /** Empty while the current one waits for its password, too. */
  getOpenSiteId(): string {
    return this.currentSite?.isClosed() ? '' : this.getCurrentSiteId();
  }

  /** Nothing of theirs shows anywhere. */
  async getClosedSitesIds(): Promise<string[]> {
    const rows = await this.stored.getRows();
    return rows.filter(({ id, loggedOut }) => this.sites.get(id)?.isClosed() ?? loggedOut === 1).map(({ id }) => id);
  }

  getCurrentSiteUserId(): number {
    return this.currentSite?.getUserId() ?? 0;
  }

  getCurrentSiteHomeId(): number {
    return this.currentSite?.getSiteHomeId() ?? 1;
  }

  isLoggedIn(): boolean {
    return !!this.currentSite?.getToken();
  }

  /** Without an argument: whether any site is current. */
  isCurrentSite(site?: CoreSite | string): boolean {
    if (!site || !this.currentSite) {
      return this.currentSite !== undefined;
    }
    return this.getCurrentSiteId() === (typeof site === 'string' ? site : site.getId());
  }

  /**
   * For the end of a work, good or bad. Once its user has left that account it ends as if they had cancelled it: another one
   * hears nothing of it.
   */
  requireCurrentSite(siteId: string): void {
    if (this.getCurrentSiteId() !== siteId) {
      throw new CoreError('cancelled', '');
    }
  }

  async hasSites(): Promise<boolean> {
    return (await this.stored.count()) > 0;
  }

  /**
   * For background work, which means nothing to a visitor: resolves after the first page when this device has or had an
   * account, else when the first user signs in. While they type, the code comes that their first pages need, too.
   */
  async whenUsed(): Promise<void> {
    if (!(await this.stored.wereUsed())) {
      await new Promise((resolve) =>
        [CoreEventsProvider.LOGIN_SITE_CHECKED, CoreEventsProvider.SITE_ADDED].forEach((name) =>
          this.events.on(name, () => setTimeout(resolve, HEAD_START)),
        ),
      );
    }
    await this.init.afterFirstPage();
  }

  async getSitesIds(): Promise<string[]> {
    return (await this.stored.getRows()).map(({ id }) => id);
  }

  getStoredCurrentSiteId(): Promise<string> {
    return this.stored.getCurrentId();
  }

  async getSites(ids?: readonly string[]): Promise<CoreSiteListEntry[]> {
    const rows = await this.stored.getRows();
    return rows.filter(({ id }) => ids?.includes(id) ?? true).map(createListEntry);
  }

  async getSortedSites(ids?: readonly string[]): Promise<CoreSiteListEntry[]> {
    return (await this.getSites(ids)).sort(compareListEntries);
  }

  /** The ids of the stored sites to which the address belongs, or those of that user. */
  async getSiteIdsFromUrl(url: string, preferCurrent = false, username?: string): Promise<string[]> {
    const belongsTo = (site: CoreSite) => site.containsUrl(url) && (!username || site.getInfo()?.username === username);
    const current = this.currentSite;
    if (preferCurrent && current && belongsTo(current)) {
      return [current.getId()];
    }
    if (this.urlUtils.isHttpURL(url)) {
      const sites = await this.getAllSites().catch(() => []);
      return sites.filter(belongsTo).map((site) => site.getId());
    }
    return current && !this.urlUtils.isAbsoluteURL(url) ? [current.getId()] : [];
  }

  /** Makes the site object of a row whose tokens are readable, once. */
  makeSiteFromSiteListEntry(row: CoreSiteRow): CoreSite {
    const known = this.sites.get(row.id);
    if (known) {
      return known;
    }
    const { id, siteUrl, token, privateToken } = row;
    const info = row.info ? JSON.parse(row.info) : undefined;
    const config = row.config ? JSON.parse(row.config) : undefined;
    // The browser can lose the key of the tokens. Then the user signs in again.
    const isLoggedOut = row.loggedOut === 1 || !token;
    return this.keep(this.factory.makeSite(id, siteUrl, token, info, privateToken, config, isLoggedOut));
  }

  /** Adds tables that every site database holds from now on, those of sites already loaded too. */
  createTablesFromSchema(schemas: readonly CoreTableSchema[]): void {
    this.siteTablesSchemas.push(...schemas);
    this.sites.forEach((site) => site.getDb().createTablesFromSchema(schemas));
  }

  private keep(site: CoreSite): CoreSite {
    site.getDb().createTablesFromSchema(this.siteTablesSchemas);
    this.sites.set(site.getId(), site);
    return site;
  }

  private setCurrentSite(site?: CoreSite): void {
    this.currentSite = site;
    this.events.setCurrentSiteId(this.getCurrentSiteId());
    this.clock.setCurrentSiteId(this.getCurrentSiteId());
  }

  /**
   * That of the account, else one that no other account has: sites say themselves who they are, and names that differ
   * can give the same digest.
   */
  private async findId(address: string, user: SiteInfo): Promise<string> {
    try {
      const sites = [...(await this.getAllSites()), ...this.sites.values()];
      const isUsers = (info?: SiteInfo) => info !== undefined && isSameUser(info, user);
      const known = sites.find((site) => isSameAddress(site.getURL(), address) && isUsers(site.getInfo()));
      const id = known?.getId() ?? (await createSiteId(user.siteurl, user.username));
      // What one that has left still has here is deleted under its id.
      const taken = [...sites.map((site) => site.getId()), ...(await this.stored.getLeftIds())];
      return known || !taken.includes(id) ? id : crypto.randomUUID();
    } catch (error) {
      this.logger.warn('The stored accounts could not be read', error);
      return crypto.randomUUID();
    }
  }

  private async getAllSites(): Promise<CoreSite[]> {
    const rows = await this.stored.getRows();
    return Promise.all(
      rows.map(async (row) => this.sites.get(row.id) ?? this.makeSiteFromSiteListEntry(await this.stored.decrypt(row))),
    );
  }

  /** Its user leaves the account. Who comes back signs in again if the session has ended, or the site wants that. */
  private async lockIfWanted(site: CoreSite): Promise<void> {
    if (site.hasEnded || site.getStoredConfig('tool_mobile_forcelogout') === '1') {
      await this.setSiteLoggedOut(site.getId(), true);
    }
  }

  /**
   * The site takes the token no more. From now on nobody else gets in, whatever happens to this page; the user who has the
   * account open is asked to sign in there.
   */
  private async lock(siteId: string): Promise<void> {
    const site = this.sites.get(siteId);
    if (!site || site.isLoggedOut()) {
      return;
    }
    if (site === this.currentSite) {
      site.hasEnded = true;
      await tryToStore(this.stored.update(siteId, { token: '', privateToken: '', loggedOut: 1 }));
    } else {
      await this.setSiteLoggedOut(siteId, true);
    }
  }

  private async loadLastSite(): Promise<void> {
    try {
      const row = await this.stored.getLastRow();
      if (row) {
        this.logger.debug(`Restore session in site ${row.id}`);
        const site = this.makeSiteFromSiteListEntry(row);
        // The first page reads its stored answers there. That opens meanwhile.
        site
          .getDb()
          .query('select 1')
          .catch(() => undefined);
        await this.loadSite(row.id);
      }
    } catch (error) {
      // The first page goes on with `hasSites`, which fails for the same reason, and tells the user.
      this.logger.warn('The session was not restored', error);
    }
  }

  /** What the first page does not need waits until it shows. By then only the site that is current counts. */
  private async checkSession(site: CoreSite): Promise<void> {
    const load = ++this.loads;
    await this.init.afterFirstPage();
    if (load !== this.loads || site.isLoggedOut()) {
      return;
    }
    const needsOtherToken = await site.checkIfLocalMobileInstalledAndNotUsed().then(
      () => true,
      () => false,
    );
    if (needsOtherToken) {
      this.events.trigger(CoreEventsProvider.SESSION_EXPIRED, {}, site.getId());
      return;
    }
    try {
      await this.updateSiteInfo(site.getId());
    } catch (error) {
      this.logger.debug('The site information was not updated', error);
    }
  }

  private refuseOldVersion(info: SiteInfo): void {
    const result = judgeVersion(info);
    if (result === LEGACY_APP_VERSION) {
      throw this.createError('core.login.legacyquorvelversion');
    }
    if (result === INVALID_VERSION) {
      throw this.createError('core.login.invalidquorvelversion');
    }
  }

  /** Takes until the network is back when a part of the app is missing that knows of the account. */
  private async forgetAccount(site: CoreSite): Promise<void> {
    const { CoreSitesLeftovers } = await loadQuietly(() => import('./sites-leftovers.service'));
    await this.injector.get(CoreSitesLeftovers).forgetAccount(site);
  }

  /** Nobody waits for the site. */
  private sayFarewell(session: LeftSession, way: 'end' | 'endUnused' = 'end'): void {
    const say = async () => {
      const { CoreFarewellProvider } = await loadQuietly(() => import('./farewell.service'));
      await this.injector.get(CoreFarewellProvider)[way](session);
    };
    if (session.token) {
      say().catch((error) => this.logger.warn('The site is not told of the log-out', error));
    }
  }

  /** The app goes on with what it has in memory. */
  private async showFailure(write: Promise<void>): Promise<void> {
    try {
      await write;
    } catch (error) {
      this.logger.error('The site was not stored', error);
      void this.injector.get(CoreDomUtilsProvider).showErrorModalDefault(error, 'core.login.sitenotsaved', true);
    }
  }

  private createError(key: string, values?: Readonly<Record<string, unknown>>): CoreError {
    return new CoreError('local', this.lang.instant(key, values));
  }

  /** Only the sign-in pages need it. */
  private async getSiteCheck(): Promise<CoreSiteCheck> {
    const code = await loadCode(() => import('./site-check.service'));
    return this.injector.get(code.CoreSiteCheck);
  }
}

/**
 * A user keeps the number when a name changes, and the username with it. Where the site was set up anew, or put back to an
 * earlier copy, somebody else can have it, of whom all is other.
 */
function isSameUser(one: SiteInfo, other: SiteInfo): boolean {
  const names = ['username', 'firstname', 'lastname'] as const;
  return one.userid === other.userid && names.some((name) => one[name] === other[name]);
}

function endSession(site: CoreSite): LeftSession {
  const [siteId, siteUrl, token] = [site.getId(), site.getURL(), site.getToken()];
  return { callid: crypto.randomUUID(), siteId, siteUrl, token, left: Date.now() };
}
