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
  /** How each handler leaves, by its unique name and where it is. */
  private readonly leaving = new Map<string, Map<object, () => void>>();

  async registerHandler(
    plugin: SitePlugin,
    handlerName: string,
    handlerSchema: CoreSitePluginHandlerSchema,
    options?: CoreReadOptions,
  ): Promise<void> {
    const siteId = this.sites.getCurrentSiteId();
    try {
      const [styles, initResult] = await Promise.all([
        this.downloadStyles(plugin, handlerName, handlerSchema, siteId),
        this.executeHandlerInit(plugin, handlerSchema, options),
      ]);
      const register = await this.featureHandlers.findPluginRegister<CoreSitePluginRegister>(handlerSchema.delegate);
      if (!this.sites.isCurrentSite(siteId)) {
        return;
      }
      if (!register) {
        this.logger.warn('Ignore site plugin because the app has no such delegate', plugin.component, handlerSchema);
        return;
      }
      const entry: CoreSitePluginHandlerEntry = { plugin, handlerName, handlerSchema, initResult };
      const registered = runInInjectionContext(this.injector, () => register(entry, this));
      // Screens may look for it as soon as its delegate has it.
      const key = registered instanceof Promise ? await registered : registered;
      if (key && this.sites.isCurrentSite(siteId)) {
        this.plugins.setSitePluginHandler(key, entry);
        this.loadStyles(this.nameOf(entry), styles);
      }
    } catch (error) {
      this.logger.error('Error executing init method', handlerSchema.init, error);
    }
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
    const siteId = this.sites.getCurrentSiteId();
    try {
      const result = await this.executeMethodAndJS(plugin, method);
      if (!this.sites.isCurrentSite(siteId)) {
        return undefined;
      }
      const handler = makeHandler(this.nameOf(entry), result);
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

  /** Of all that have joined, or those that the site no longer lists. */
  removeHandlers(isListed: (uniqueName: string) => boolean = () => false): boolean {
    const gone = [...this.leaving].filter(([name]) => !isListed(name));
    for (const [name, steps] of gone) {
      steps.forEach((leave) => leave());
      this.leaving.delete(name);
      this.plugins.removeSitePluginHandler(name);
    }
    return gone.length > 0;
  }

  /** For the kinds that show a title in a list of the app. */
  hasDisplayData({ plugin, handlerSchema }: CoreSitePluginHandlerEntry): boolean {
    const title = handlerSchema.displaydata?.title;
    const hasTitle = title !== undefined && this.lang.hasSiteText(this.getPrefixedString(plugin.addon, title));
    if (!hasTitle) {
      this.logger.warn("Ignore site plugin because it doesn't provide displaydata", plugin, handlerSchema);
    }
    return hasTitle;
  }

  nameOf({ plugin, handlerName }: CoreSitePluginHandlerEntry): string {
    return this.plugins.getHandlerUniqueName(plugin, handlerName);
  }

  /** Key of the handler's title. */
  titleOf({ plugin, handlerSchema }: CoreSitePluginHandlerEntry): string {
    return this.getPrefixedString(plugin.addon, handlerSchema.displaydata!.title);
  }

  getPrefixedString(addon: string, key: string): string {
    return this.getPrefixForStrings(addon) + key;
  }

  getPrefixForStrings(addon: string): string {
    return `plugin.${addon}.`;
  }

  async executeMethodAndJS({ component }: SitePlugin, method: string): Promise<CoreSitePluginMethodResult> {
    const { templates, javascript } = await this.plugins.getContent(component, method, {});
    return { templates, jsResult: javascript ? new Function(javascript)() : undefined };
  }

  async executeHandlerInit(
    { component }: SitePlugin,
    { init }: CoreSitePluginHandlerSchema,
    options?: CoreReadOptions,
  ): Promise<SitePluginContent | undefined> {
    return init ? this.plugins.getContent(component, init, {}, undefined, options) : undefined;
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
