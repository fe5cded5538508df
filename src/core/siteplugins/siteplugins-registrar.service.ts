import { EnvironmentInjector, Injectable, inject, runInInjectionContext } from '@angular/core';
import type { SitePlugin, SitePluginContent } from '@contract/plugins';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import type { CoreDelegateBase, CoreDelegateHandler } from '@core/sites/delegate-base';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { useOwnFunctions } from './own-functions';
import type {
  CoreSitePluginHandlerEntry,
  CoreSitePluginHandlerSchema,
  CoreSitePluginMethodResult,
  CoreSitePluginRegister,
} from './siteplugins.records';
import { CoreSitePluginsProvider } from './siteplugins.service';

/** What a handler is made of. */
interface Source {
  readonly siteId: string;
  /** JSON. */
  readonly plugin: string;
  /** JSON, or why there is none, by the function of the plug-in. */
  readonly answers: Map<string, string>;
  readonly options?: CoreReadOptions;
}

/** Makes the handlers of a site's plug-ins those of the app's delegates. A fault in one leaves the others alone. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsRegistrar {
  private readonly featureHandlers = inject(CoreFeatureHandlers);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly files = inject(FileStorage);
  private readonly injector = inject(EnvironmentInjector);
  private readonly lang = inject(CoreLangProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreSitePluginsRegistrar');
  private readonly plugins = inject(CoreSitePluginsProvider);
  private readonly sites = inject(CoreSitesProvider);
  /** By the unique name of the handler. */
  private readonly sources = new Map<string, Source>();
  /** How each handler leaves, by its unique name and where it is. */
  private readonly leaving = new Map<string, Map<object, () => void>>();

  /** Answers whether there is something new. What is made of the same as before stays as it is, with all that shows it. */
  async registerHandler(
    plugin: SitePlugin,
    handlerName: string,
    handlerSchema: CoreSitePluginHandlerSchema,
    options?: CoreReadOptions,
  ): Promise<boolean> {
    const siteId = this.sites.getCurrentSiteId();
    const uniqueName = this.plugins.getHandlerUniqueName(plugin, handlerName);
    const source: Source = { siteId, plugin: JSON.stringify(plugin), answers: new Map(), options };
    if ((await this.isKnown(uniqueName, plugin, source)) || !this.sites.isCurrentSite(siteId)) {
      return false;
    }
    this.sources.set(uniqueName, source);
    try {
      const [styles, initResult] = await Promise.all([
        this.downloadStyles(plugin, handlerName, handlerSchema, siteId),
        this.executeHandlerInit(plugin, handlerSchema, source),
      ]);
      const register = await this.featureHandlers.findPluginRegister<CoreSitePluginRegister>(handlerSchema.delegate);
      if (!this.isWanted(uniqueName, source)) {
        return false;
      }
      if (!register) {
        this.logger.warn('Ignore site plugin because the app has no such delegate', plugin.component, handlerSchema);
        return false;
      }
      const entry: CoreSitePluginHandlerEntry = { plugin, handlerName, handlerSchema, initResult };
      const registered = runInInjectionContext(this.injector, () => register(entry, this));
      // Screens may look for it as soon as its delegate has it.
      const key = registered instanceof Promise ? await registered : registered;
      if (key && this.isWanted(uniqueName, source)) {
        this.plugins.setSitePluginHandler(key, entry);
        this.loadStyles(uniqueName, styles);
        return true;
      }
    } catch (error) {
      this.logger.error('Error executing init method', handlerSchema.init, error);
    }
    return false;
  }

  /** For the kinds that show a template in a place of the app. The plug-in's script may replace what the handler does. */
  async registerComponentInitHandler<Handler extends CoreDelegateHandler>(
    entry: CoreSitePluginHandlerEntry,
    delegate: CoreDelegateBase<Handler>,
    makeHandler: (uniqueName: string, result: CoreSitePluginMethodResult) => Handler,
  ): Promise<string | undefined> {
    const { plugin, handlerSchema } = entry;
    const { method } = handlerSchema;
    if (!method) {
      this.logger.warn("Ignore site plugin because it doesn't provide method", plugin, handlerSchema);
      return undefined;
    }
    this.logger.debug('Register site plugin', plugin, handlerSchema);
    const uniqueName = this.nameOf(entry);
    const source = this.sources.get(uniqueName)!;
    try {
      const result = await this.executeMethodAndJS(plugin, method, source);
      if (!this.isWanted(uniqueName, source)) {
        return undefined;
      }
      const handler = makeHandler(uniqueName, result);
      handlerSchema.methodTemplates = result.templates;
      handlerSchema.methodJSResult = result.jsResult;
      useOwnFunctions(handler, result.jsResult ?? {}, (name, error) =>
        this.logger.error('Error executing a function of a plugin', plugin.component, name, error),
      );
      this.plugins.setSitePluginHandler(plugin.component, entry);
      this.join(delegate, handler);
      return plugin.component;
    } catch (error) {
      this.logger.error('Error executing main method', plugin.component, method, error);
      return undefined;
    }
  }

  /** The handler leaves with its plug-in, or with the account. Its name is the unique one. */
  join<Handler extends CoreDelegateHandler>(delegate: CoreDelegateBase<Handler>, handler: Handler): void {
    delegate.registerHandler(handler, this.sites.getCurrentSiteId());
    this.whenLeaving(handler.name, delegate, () => delegate.removeHandler(handler.name));
  }

  /** Of all plug-ins, or of those that the site no longer lists. Answers whether there were any. */
  removeHandlers(isListed: (uniqueName: string) => boolean = () => false): boolean {
    const gone = [...this.sources.keys()].filter((name) => !isListed(name));
    for (const name of gone) {
      this.leaving.get(name)?.forEach((leave) => leave());
      this.leaving.delete(name);
      this.sources.delete(name);
      this.plugins.removeSitePluginHandler(name);
    }
    return gone.length > 0;
  }

  /** For the kinds that show in a list of the app, most of them by their title. */
  hasDisplayData(entry: CoreSitePluginHandlerEntry, isTitled: boolean): boolean {
    const { plugin, handlerSchema } = entry;
    const isComplete = !!handlerSchema.displaydata && (!isTitled || this.lang.hasSiteText(this.titleOf(entry)));
    if (!isComplete) {
      this.logger.warn("Ignore site plugin because it doesn't provide displaydata", plugin, handlerSchema);
    }
    return isComplete;
  }

  nameOf({ plugin, handlerName }: CoreSitePluginHandlerEntry): string {
    return this.plugins.getHandlerUniqueName(plugin, handlerName);
  }

  /** Key of the handler's title. */
  titleOf({ plugin, handlerSchema }: CoreSitePluginHandlerEntry): string {
    return this.getPrefixedString(plugin.addon, handlerSchema.displaydata?.title ?? '');
  }

  getPrefixedString(addon: string, key: string): string {
    return this.getPrefixForStrings(addon) + key;
  }

  getPrefixForStrings(addon: string): string {
    return `plugin.${addon}.`;
  }

  private async executeMethodAndJS(
    plugin: SitePlugin,
    method: string,
    source: Source,
  ): Promise<CoreSitePluginMethodResult> {
    const { templates, javascript } = await this.ask(plugin, method, source);
    return { templates, jsResult: javascript ? new Function(javascript)() : undefined };
  }

  private async executeHandlerInit(
    plugin: SitePlugin,
    { init }: CoreSitePluginHandlerSchema,
    source: Source,
  ): Promise<SitePluginContent | undefined> {
    return init ? this.ask(plugin, init, source) : undefined;
  }

  private async ask({ component }: SitePlugin, method: string, source: Source): Promise<SitePluginContent> {
    const answer = this.plugins.getContent(component, method, {}, source.siteId, source.options);
    source.answers.set(method, await answer.then((content) => JSON.stringify(content), String));
    return answer;
  }

  /** The user may have left, or the site may have a newer one. */
  private isWanted(uniqueName: string, source: Source): boolean {
    return this.sources.get(uniqueName) === source && this.sites.isCurrentSite(source.siteId);
  }

  /** One that failed is tried again only when the site has something else to say. */
  private async isKnown(uniqueName: string, plugin: SitePlugin, source: Source): Promise<boolean> {
    const known = this.sources.get(uniqueName);
    if (known?.plugin !== source.plugin) {
      return false;
    }
    const methods = [...known.answers.keys()];
    await Promise.allSettled(methods.map((method) => this.ask(plugin, method, source)));
    return methods.every((method) => source.answers.get(method) === known.answers.get(method));
  }

  private async downloadStyles(
    plugin: SitePlugin,
    handlerName: string,
    handlerSchema: CoreSitePluginHandlerSchema,
    siteId: string,
  ): Promise<string> {
    const { styles } = handlerSchema;
    if (!styles) {
      return '';
    }
    try {
      const site = await this.sites.getSite(siteId);
      if (!site.ownsFile(styles.url)) {
        throw new Error('The site does not have that file');
      }
      const { COMPONENT } = CoreSitePluginsProvider;
      const version = Number(styles.version) || 0;
      const path = await this.filepool.downloadPath(siteId, styles.url, true, COMPONENT, 0, version);
      return await this.files.readText(path);
    } catch (error) {
      this.logger.error('Error getting styles for plugin', handlerName, plugin.component, error);
      return '';
    }
  }

  private loadStyles(uniqueName: string, text: string): void {
    if (text) {
      const id = `styles-${uniqueName}`;
      document.getElementById(id)?.remove();
      const element = Object.assign(document.createElement('style'), { id, textContent: text });
      document.head.append(element);
      this.whenLeaving(uniqueName, document, () => element.remove());
    }
  }

  private whenLeaving(uniqueName: string, place: object, leave: () => void): void {
    this.leaving.set(uniqueName, (this.leaving.get(uniqueName) ?? new Map()).set(place, leave));
  }
}
