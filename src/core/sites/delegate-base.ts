import { computed, inject, signal } from '@angular/core';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreFeatureHandlers, type CoreHandlersTopic } from '@core/services/feature-handlers.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { type CoreLogger, CoreLoggerProvider } from '@core/services/logger.service';
import type { CoreSite } from './site';
import { CoreSiteHandlers } from './site-handlers.service';
import { CoreSitesProvider } from './sites.service';

export interface CoreDelegateHandler {
  /** Unique in its delegate. */
  readonly name: string;
  /** Whether the current site offers what the handler needs. May load code to find out. */
  isEnabled(): boolean | Promise<boolean>;
}

/**
 * A place where features register themselves: the base of every delegate. It knows which handlers the current site
 * enables. Handlers are light records, so that a feature costs nothing at start:
 *
 *     inject(CoreUserDelegate).registerHandler({
 *       name: 'AddonBadges',
 *       isEnabled: () => sites.getCurrentSite()?.wsAvailable('core_badges_get_badges') ?? false,
 *       …
 *     });
 *
 * A delegate adds the questions that the app asks its handlers:
 *
 *     @Injectable({ providedIn: 'root' })
 *     export class CoreUserDelegate extends CoreDelegateBase<CoreUserProfileHandler> {
 *       constructor() {
 *         super('CoreUserDelegate');
 *       }
 *     }
 */
export abstract class CoreDelegateBase<Handler extends CoreDelegateHandler> {
  /** A site disables a handler by this prefix and the handler's name. */
  protected readonly featurePrefix: string;
  /** All registered handlers by name. */
  protected readonly handlers = new Map<string, Handler>();
  /** Those enabled in the current site by name, in the order in which they were registered; the site's own come last. */
  protected readonly enabledHandlers = computed<ReadonlyMap<string, Handler>>(() => this.enabled() ?? new Map());
  /** Whether `enabledHandlers` are already those of the current site. */
  protected readonly loaded = computed(() => this.enabled() !== undefined);

  protected readonly sites = inject(CoreSitesProvider);
  protected readonly events = inject(CoreEventsProvider);
  protected readonly logger: CoreLogger;

  protected readonly featureHandlers = inject(CoreFeatureHandlers);
  private readonly siteHandlers = inject(CoreSiteHandlers);
  /** Accounts, by the names of the handlers that their sites have brought. */
  private readonly owners = new Map<string, string>();
  private readonly enabled = signal<ReadonlyMap<string, Handler> | undefined>(undefined);
  private enabledIn?: CoreSite;
  private update = Promise.resolve();
  private ask!: () => void;
  private readonly mayStart: Promise<void>;

  /** `isForFirstPage`: its handlers are registered at start, and it does not wait for those that come later. */
  protected constructor(
    private readonly delegateName: `${'Core' | 'Addon'}${string}Delegate`,
    private readonly isForFirstPage = false,
  ) {
    const start = Promise.race([
      new Promise<void>((resolve) => (this.ask = resolve)),
      inject(CoreInitDelegate).afterFirstPage(),
    ]);
    this.mayStart = isForFirstPage ? start : start.then(() => this.featureHandlers.ready(delegateName));
    this.featurePrefix = `${delegateName}_`;
    this.logger = inject(CoreLoggerProvider).getInstance(delegateName);
    this.events.on(CoreEventsProvider.LOGIN, () => this.siteChanged());
    this.events.on(CoreEventsProvider.LOGOUT, () => this.siteChanged());
    this.events.on(CoreEventsProvider.SITE_UPDATED, ({ siteId }) => {
      if (this.sites.isCurrentSite(siteId)) {
        this.startUpdate();
      }
    });
    this.startUpdate();
  }

  /**
   * A handler with a known name takes the place of the old one. One that a site brings counts only while its account is
   * the current one.
   */
  registerHandler(handler: Handler, siteId?: string): void {
    if (siteId && !this.sites.isCurrentSite(siteId)) {
      return;
    }
    if (siteId) {
      this.owners.set(handler.name, siteId);
    }
    this.handlers.set(handler.name, handler);
    this.startUpdate();
  }

  removeHandler(name: string): void {
    this.owners.delete(name);
    if (this.handlers.delete(name)) {
      this.startUpdate();
    }
  }

  hasHandler(name: string, enabledOnly = false): boolean {
    return (enabledOnly ? this.enabledHandlers() : this.handlers).has(name);
  }

  /**
   * Resolves once the enabled handlers of the current site are known. They are worked out after the first page shows;
   * a delegate that this page needs calls this when it is made. Handlers of the topics, such as "mod_page", come too, and
   * those that the site brings.
   */
  async whenLoaded(...topics: CoreHandlersTopic[]): Promise<void> {
    await this.whenOwnLoaded(...topics);
    if (!this.isForFirstPage) {
      await this.siteHandlers.ready(this.delegateName);
      await this.whenOwnLoaded();
    }
  }

  /** The same without those of the site, for what must not wait for it. */
  protected async whenOwnLoaded(...topics: CoreHandlersTopic[]): Promise<void> {
    this.ask();
    await this.featureHandlers.ready(...topics);
    let update;
    do {
      update = this.update;
      await update;
    } while (update !== this.update);
  }

  /** For delegates that publish something made from their handlers: runs each time `enabledHandlers` were set. */
  protected handlersChanged(): void {}

  /** Before anybody is signed in a delegate has no enabled handlers, unless visitors need them. */
  protected servesVisitors(): boolean {
    return false;
  }

  /** What the site before enabled is not shown to the next one. */
  private siteChanged(): void {
    const left = [...this.owners].filter(([, siteId]) => !this.sites.isCurrentSite(siteId));
    left.forEach(([name]) => this.removeHandler(name));
    if (this.loaded() && !this.sites.isCurrentSite(this.enabledIn)) {
      this.setEnabled(undefined);
    }
    this.startUpdate();
  }

  /** Many registrations in a row lead to one run, since only the last one goes on. */
  private startUpdate(): void {
    const update: Promise<void> = this.mayStart.then(async () => {
      const site = this.sites.getCurrentSite();
      const isOutdated = () => update !== this.update || site !== this.sites.getCurrentSite();
      if ((!site && !this.servesVisitors()) || isOutdated()) {
        return;
      }
      // Whoever asks takes the first that serves a type: a site replaces nothing that the app has itself.
      const handlers = [...this.handlers.values()].toSorted(
        (one, other) => Number(this.owners.has(one.name)) - Number(this.owners.has(other.name)),
      );
      const answers = await Promise.all(handlers.map((handler) => this.isEnabledIn(site, handler)));
      if (!isOutdated()) {
        const enabled = handlers.filter((_, index) => answers[index]);
        this.enabledIn = site;
        this.setEnabled(new Map(enabled.map((handler) => [handler.name, handler])));
      }
    });
    this.update = update;
  }

  private setEnabled(handlers: ReadonlyMap<string, Handler> | undefined): void {
    this.enabled.set(handlers);
    this.handlersChanged();
  }

  /** A handler that fails does not take the others with it. */
  private async isEnabledIn(site: CoreSite | undefined, handler: Handler): Promise<boolean> {
    try {
      return !site?.isFeatureDisabled(this.featurePrefix + handler.name) && (await handler.isEnabled());
    } catch (error) {
      this.logger.warn(`The handler ${handler.name} does not tell whether it is enabled`, error);
      return false;
    }
  }
}
