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
import { CoreSitePluginsRegistrar } from './siteplugins-registrar.service';
import { CoreSitePluginsProvider } from './siteplugins.service';

/** Milliseconds that a screen waits for plug-ins of its kind. Later ones join all the same. */
const PATIENCE = 3000;
/** Handlers of one kind that are asked for at the same time. */
const LINES = 4;

/** The plug-ins of one account, while it is the current one. */
interface Run {
  readonly siteId: string;
  /** Ends once all handlers that were listed have joined. */
  joined: Promise<void>;
  /** The same by delegate; known once the list is there. */
  kinds: Promise<ReadonlyMap<string, Promise<void>>>;
  readonly patience: Promise<void>;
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
  /** The list as it was last. JSON. */
  private listed = '[]';

  constructor() {
    const leave = () => this.run && !this.sites.isCurrentSite(this.run.siteId) && this.forget();
    this.events.on(CoreEventsProvider.LOGIN, leave);
    this.events.on(CoreEventsProvider.LOGOUT, leave);
    this.events.on(CoreEventsProvider.SITE_UPDATED, ({ siteId }) => {
      if (this.run?.siteId === siteId) {
        void this.refresh();
      }
    });
  }

  /** First what the device knows, which needs no network, then what the site has now. */
  start(): Run {
    const siteId = this.sites.getCurrentSiteId();
    if (this.run?.siteId !== siteId) {
      const patience = new Promise<void>((resolve) => setTimeout(resolve, PATIENCE));
      this.run = { siteId, patience, joined: Promise.resolve(), kinds: Promise.resolve(new Map()) };
      this.update(this.run, { preferCache: true });
      void this.run.joined.then(() => this.init.afterFirstPage()).then(() => this.refresh());
    }
    return this.run;
  }

  /** Resolves once those for the delegate are registered, or after a while. */
  async ready(delegate: string): Promise<void> {
    const { kinds, patience } = this.start();
    // One handler serves both.
    const kind = delegate.replace('CourseModulePrefetch', 'CourseModule');
    await Promise.race([kinds.then((all) => all.get(kind)), patience]);
  }

  /** Looks what the site has now. */
  async refresh(): Promise<void> {
    const { run } = this;
    if (run) {
      await run.joined;
      await this.plugins.invalidatePlugins(run.siteId);
      this.update(run, {});
      await run.joined;
    }
  }

  private update(run: Run, options: CoreReadOptions): void {
    run.kinds = this.findPlugins(run, options).then((plugins) => (plugins ? this.join(plugins, options) : new Map()));
    run.joined = run.kinds.then(async (kinds) => void (await Promise.all(kinds.values())));
  }

  /** Nothing when the site does not say, or when its user has left. */
  private async findPlugins(run: Run, options: CoreReadOptions): Promise<SitePlugin[] | undefined> {
    try {
      const isOffered = this.sites.getCurrentSite()?.wsAvailable('core_plugin_get_plugins');
      const plugins = isOffered ? await this.plugins.getPlugins(run.siteId, options) : [];
      return run === this.run ? plugins : undefined;
    } catch (error) {
      this.logger.warn('The plug-ins of the site are not known', error);
      return undefined;
    }
  }

  private join(plugins: readonly SitePlugin[], options: CoreReadOptions): ReadonlyMap<string, Promise<void>> {
    this.lang.setSiteTexts(this.collectTexts(plugins));
    const listed = JSON.stringify(plugins);
    const entries = plugins.flatMap((plugin) =>
      Object.entries(plugin.handlers).map(([name, schema]) => ({ plugin, name, schema })),
    );
    const names = new Set(entries.map(({ plugin, name }) => this.plugins.getHandlerUniqueName(plugin, name)));
    this.registrar.removeHandlers((name) => names.has(name));
    const kinds = new Map(
      [...new Set(entries.map(({ schema }) => schema.delegate))].map((delegate) => {
        const own = entries.filter(({ schema }) => schema.delegate === delegate);
        const register = ({ plugin, name, schema }: (typeof own)[number]) =>
          this.registrar.registerHandler(plugin, name, schema, options);
        return [delegate, inLines(own, LINES, register)];
      }),
    );
    if (listed !== this.listed) {
      this.listed = listed;
      void Promise.all(kinds.values()).then(() =>
        this.events.trigger(CoreSiteHandlers.CHANGED, {}, this.sites.getCurrentSiteId()),
      );
    }
    return kinds;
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
    this.listed = '[]';
    this.registrar.removeHandlers();
    this.lang.setSiteTexts({});
  }
}
