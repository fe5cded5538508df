import { Injectable, inject } from '@angular/core';
import type { SitePlugin } from '@contract/plugins';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { inLines } from '@core/services/in-lines';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSiteHandlers } from '@core/sites/site-handlers.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCronDelegate } from '@core/sync/cron-delegate.service';
import { CoreSitePluginsRegistrar } from './siteplugins-registrar.service';
import { CoreSitePluginsProvider } from './siteplugins.service';

/** Milliseconds that a screen waits for plug-ins of its kind. Later ones join all the same. */
const PATIENCE = 3000;
/** Handlers of one kind that are asked for at the same time. */
const LINES = 4;

/** Milliseconds from one look at what the site has to the next. */
const INTERVAL = 15 * 60_000;

/** Ends, by delegate, once its handlers have joined. */
type Kinds = ReadonlyMap<string, Promise<void>>;

/** The plug-ins of one account, while it is the current one. */
interface Run {
  readonly siteId: string;
  readonly start: DOMHighResTimeStamp;
  /** Those of the first list. Screens do not wait for what comes later. */
  readonly kinds: Promise<Kinds>;
  readonly patience: Promise<void>;
  /** The last list. Each waits for the one before. */
  look: Promise<unknown>;
}

/** Keeps the handlers of plug-ins as the current site lists them. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsLoader {
  private readonly events = inject(CoreEventsProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly lang = inject(CoreLangProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreSitePluginsLoader');
  private readonly plugins = inject(CoreSitePluginsProvider);
  private readonly registrar = inject(CoreSitePluginsRegistrar);
  private readonly sites = inject(CoreSitesProvider);
  private run?: Run;
  /** All that the site has listed for the account, by name. */
  private readonly seen = new Map<string, SitePlugin>();

  constructor() {
    const leave = () => this.run && !this.sites.isCurrentSite(this.run.siteId) && this.forget();
    this.events.on(CoreEventsProvider.LOGIN, leave);
    this.events.on(CoreEventsProvider.LOGOUT, leave);
    this.events.on(CoreEventsProvider.SITE_UPDATED, ({ siteId }) => siteId === this.run?.siteId && this.refresh());
    inject(CoreCronDelegate).register({
      name: 'CoreSitePluginsCronHandler',
      execute: async (siteId) => siteId === this.run?.siteId && this.refresh(false),
      getInterval: () => INTERVAL,
      isSync: () => false,
    });
  }

  /** First what the device knows, which needs no network, then what the site has now. */
  start(): Run {
    const siteId = this.sites.getCurrentSiteId();
    if (this.run?.siteId !== siteId) {
      this.forget();
      const patience = new Promise<void>((resolve) => setTimeout(resolve, PATIENCE));
      const kinds = this.update(siteId, { preferCache: true }, false);
      this.run = { siteId, start: performance.now(), patience, kinds, look: kinds };
      void this.init.afterFirstPage().then(() => this.refresh(false));
    }
    return this.run;
  }

  /** Resolves once those for the delegate are registered, or after a while. Without one the list will do. */
  async ready(delegate = ''): Promise<void> {
    const { kinds, patience } = this.start();
    // One handler serves both.
    const kind = delegate.replace('CourseModulePrefetch', 'CourseModule');
    await Promise.race([kinds.then((all) => all.get(kind)), patience]);
  }

  /** Looks what the site has now. Without `isOutdated` a list of the last minutes will do. */
  private refresh(isOutdated = true): void {
    const { run } = this;
    if (run) {
      run.look = run.look.then(() => this.update(run.siteId, {}, isOutdated));
    }
  }

  private async update(siteId: string, options: CoreReadOptions, isOutdated: boolean): Promise<Kinds> {
    try {
      if (isOutdated) {
        await this.plugins.invalidatePlugins(siteId);
      }
      const isOffered = this.sites.getCurrentSite()?.wsAvailable('core_plugin_get_plugins');
      const plugins = isOffered ? await this.plugins.getPlugins(siteId, options) : [];
      return this.sites.isCurrentSite(siteId) ? this.join(siteId, plugins, options) : new Map();
    } catch (error) {
      this.logger.warn('The plug-ins of the site are not known', error);
      return new Map();
    }
  }

  private join(siteId: string, plugins: readonly SitePlugin[], options: CoreReadOptions): Kinds {
    this.takeTexts(siteId, plugins);
    const entries = plugins.flatMap((plugin) =>
      Object.entries(plugin.handlers).map(([name, schema]) => ({ plugin, name, schema })),
    );
    const names = new Set(entries.map(({ plugin, name }) => this.plugins.getHandlerUniqueName(plugin, name)));
    let isChanged = this.registrar.removeHandlers((name) => names.has(name) || this.plugins.hasOpenPart(name));
    const register = async ({ plugin, name, schema }: (typeof entries)[number]) => {
      if (this.sites.isCurrentSite(siteId) && (await this.registrar.registerHandler(plugin, name, schema, options))) {
        isChanged = true;
      }
    };
    const joinAll = (delegate: string) =>
      inLines(
        entries.filter(({ schema }) => schema.delegate === delegate),
        LINES,
        register,
      );
    const delegates = new Set(entries.map(({ schema }) => schema.delegate));
    const kinds = new Map([...delegates].map((delegate) => [delegate, joinAll(delegate)]));
    void Promise.all(kinds.values()).then(() => {
      // Screens have waited for the first ones, unless these took too long.
      const isAwaited = options.preferCache && this.run && performance.now() < this.run.start + PATIENCE;
      if (isChanged && !isAwaited) {
        this.events.trigger(CoreSiteHandlers.CHANGED, {}, siteId);
      }
    });
    return kinds;
  }

  /** A screen may still be open when its plug-in goes, and needs its texts. The next one asks the site. */
  private takeTexts(siteId: string, plugins: readonly SitePlugin[]): void {
    const gone = new Set(this.seen.keys());
    for (const plugin of plugins) {
      this.seen.set(plugin.component, plugin);
      gone.delete(plugin.component);
    }
    gone.forEach((component) => void this.plugins.invalidateContent(component, undefined, siteId));
    this.lang.setSiteTexts(this.collectTexts([...this.seen.values()]));
  }

  private collectTexts(plugins: readonly SitePlugin[]): Record<string, Record<string, string>> {
    const texts: Record<string, Record<string, string>> = {};
    for (const { addon, strings } of plugins) {
      for (const [code, own] of Object.entries(strings)) {
        const language = (texts[code.toLowerCase().replaceAll('_', '-')] ??= {});
        for (const [key, text] of Object.entries(own)) {
          language[this.registrar.getPrefixedString(addon, key)] = text;
        }
      }
    }
    return texts;
  }

  /** Nothing of one account is left for the next. */
  private forget(): void {
    this.run = undefined;
    this.registrar.removeHandlers();
    this.seen.clear();
    this.lang.setSiteTexts({});
  }
}
