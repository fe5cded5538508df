import { inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { type CoreLogger, CoreLoggerProvider } from '@core/services/logger.service';
import { settleAll } from '@core/services/settle-all';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type CoreSyncId, CoreSyncProvider } from './sync.service';

/**
 * Sends what the user did offline: the base of every synchronisation service. Work that lies in one table, a row for each
 * thing that the user did, takes `CoreOfflineSync`, which does all of it. Any other feature writes how one item is sent:
 *
 *     syncLesson(lessonId: number, siteId?: string): Promise<AddonModLessonSyncResult> {
 *       return this.syncItem(lessonId, (site) => this.sendRetake(lessonId, site), siteId);
 *     }
 *
 * and which items its periodic task goes through. That one leaves out what is not due and what a page edits:
 *
 *     syncAllLessons(siteId?: string): Promise<void> {
 *       return this.syncOnSites('all lessons', (site) => this.syncLessonsOf(site), siteId);
 *     }
 *
 *     if (await this.isSyncNeeded(id, siteId)) { … }
 *
 * What the site refuses (`isWebServiceError`) is deleted from the device, after `keepWarning` has kept it for the user;
 * the item's page calls `showWarnings` when it opens. After any other failure stored work stays for the next time.
 *
 * Every operation takes the site it works for. The current site is the default, for pages only.
 */
export abstract class CoreSyncServiceBase {
  /** Milliseconds after which an item is due again, and between two runs of the periodic task. */
  readonly syncInterval: number = 300_000;

  protected readonly sync = inject(CoreSyncProvider);
  protected readonly sites = inject(CoreSitesProvider);
  protected readonly lang = inject(CoreLangProvider);
  protected readonly logger: CoreLogger;

  protected readonly domUtils = inject(CoreDomUtilsProvider);
  protected readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly running = new Map<string, Promise<unknown>>();

  /**
   * @param component under which pages block the items
   * @param nameKey translation key of what the user calls an item, such as "survey"
   */
  protected constructor(
    protected readonly component: string,
    private readonly nameKey: string,
  ) {
    this.logger = inject(CoreLoggerProvider).getInstance(component);
  }

  /** Whether the periodic task should take the item: last synchronised long enough ago, and no page edits it. */
  async isSyncNeeded(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<boolean> {
    if (this.sync.isBlocked(this.component, id)) {
      return false;
    }
    const passed = Date.now() - (await this.sync.getSyncTime(this.component, id, siteId));
    return passed < 0 || passed >= this.syncInterval;
  }

  isSyncing(id: CoreSyncId, siteId?: string): boolean {
    return this.getOngoingSync(id, siteId) !== undefined;
  }

  getOngoingSync<Result>(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<Result> | undefined {
    return this.running.get(`${siteId}#${id}`) as Promise<Result> | undefined;
  }

  /** Resolves when no synchronisation of the item is running, whatever the outcome of one that was. */
  async waitForSync(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    while (this.isSyncing(id, siteId)) {
      await Promise.allSettled([this.getOngoingSync(id, siteId)]);
    }
  }

  /** Shows what the user has not seen yet of the item's refused work, all in one dialog. */
  async showWarnings(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    // Nobody is left to read them when the account has gone.
    const warnings = await this.sync.getWarnings(this.component, id, siteId).catch(() => []);
    if (warnings.length) {
      const kinds = [...new Set(warnings.map(({ warning }) => warning))];
      const refusedAs = (kind: string) => warnings.filter(({ warning, refused }) => warning === kind && refused);
      const texts = kinds.flatMap((kind) => [
        `<p>${kind}</p>`,
        ...refusedAs(kind).map(({ refused }) => this.textUtils.formatHtmlLines(refused)),
      ]);
      const shown = this.domUtils.showErrorModal(texts.join(''));
      // The page may ask again while the dialog is open.
      await Promise.all(warnings.map((warning) => this.sync.deleteWarning(this.component, id, warning, siteId)));
      await shown;
    }
  }

  /** Runs `work` for that site or, without a site id, for every stored one. Fails at its end when a site failed. */
  protected async syncOnSites(
    name: string,
    work: (siteId: string) => Promise<unknown>,
    siteId?: string,
  ): Promise<void> {
    this.logger.debug(`Synchronise ${name}`, siteId ?? 'in all sites');
    const siteIds = siteId ? [siteId] : await this.sites.getSitesIds();
    await settleAll(siteIds.map((id) => work(id)));
  }

  /**
   * Runs `send` for the item and remembers the time when it succeeds. A second call meanwhile gets the same result.
   * Fails when a page edits the item.
   */
  protected async syncItem<Result>(
    id: CoreSyncId,
    send: (siteId: string) => Promise<Result>,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<Result> {
    const ongoing = this.getOngoingSync<Result>(id, siteId);
    if (ongoing) {
      return ongoing;
    }
    if (this.sync.isBlocked(this.component, id)) {
      throw new CoreError('local', this.getBlockedText());
    }
    const sendAndRemember = async () => {
      const result = await send(siteId);
      await this.setSyncTime(id, siteId);
      return result;
    };
    return this.addOngoingSync(id, sendAndRemember(), siteId);
  }

  protected addOngoingSync<Result>(
    id: CoreSyncId,
    sync: Promise<Result>,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<Result> {
    const key = `${siteId}#${id}`;
    const forget = () => this.running.delete(key);
    this.running.set(key, sync);
    sync.then(forget, forget);
    return sync;
  }

  protected setSyncTime(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    return this.sync.setSyncTime(this.component, id, siteId);
  }

  /** Keeps a warning, which is HTML, until the user has seen it, with the text that the site refused. */
  protected keepWarning(id: CoreSyncId, warning: string, refused: string, siteId: string): Promise<void> {
    return this.sync.addWarning(this.component, id, { warning, refused }, siteId);
  }

  /** The usual warning; `name` is that of the item. */
  protected getDeletedWarning(name: string, { error }: CoreError): string {
    const values = { component: this.getItemName(), name: this.textUtils.escapeHTML(name), error };
    return this.lang.instant('core.warningofflinedatadeleted', values);
  }

  /** Tells the user that a page edits the item. A service with a text of its own replaces it. */
  protected getBlockedText(): string {
    return this.lang.instant('core.errorsyncblocked', { $a: this.getItemName() });
  }

  private getItemName(): string {
    return this.lang.instant(this.nameKey);
  }
}
