import { Injectable, inject, signal } from '@angular/core';
import type { SitePlugin, SitePluginContent } from '@contract/plugins';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreSitePluginHandlerEntry } from './siteplugins.records';

const LIST = 'CoreSitePlugins#list';

/** What the current site's plug-ins bring, and what their functions answer. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsProvider {
  static readonly COMPONENT = 'CoreSitePlugins';

  private readonly sites = inject(CoreSitesProvider);
  private readonly entries = signal<ReadonlyMap<string, CoreSitePluginHandlerEntry>>(new Map());
  /** The unique names of the handlers whose parts are in an open page, once for each part. */
  private readonly openParts: string[] = [];

  async getPlugins(siteId?: string, options?: CoreReadOptions): Promise<SitePlugin[]> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('core_plugin_get_plugins', {}, { ...options, cacheKey: LIST })).plugins;
  }

  /** The next list comes from the site. */
  async invalidatePlugins(siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(LIST);
  }

  /** Answers are stored by their arguments: whoever downloads them gives the same ones as the screens, in their order. */
  async getContent(
    component: string,
    method: string,
    args: Record<string, unknown>,
    siteId?: string,
    options?: CoreReadOptions,
  ): Promise<SitePluginContent> {
    const site = await this.sites.getSite(siteId);
    const cacheKey = this.keyOf(component, args['cmid']);
    return site.read('core_plugin_get_content', { component, method, args }, { ...options, cacheKey });
  }

  /** What the plug-in has answered gets old: all of it, or that of one activity. */
  async invalidateContent(component: string, moduleId?: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKeyStartingWith(this.keyOf(component, moduleId));
  }

  /** The name of the handler in the app's delegates. */
  getHandlerUniqueName({ component }: SitePlugin, handlerName: string): string {
    return `siteplugin_${component}_${handlerName}`;
  }

  /** Under the handler's unique name or, when it serves a type, under that: "certificate", "qtype_essay". */
  setSitePluginHandler(name: string, entry: CoreSitePluginHandlerEntry): void {
    this.entries.update((entries) => new Map(entries).set(name, entry));
  }

  /** Screens that ask for it in a computed follow when it comes or goes. */
  getSitePluginHandler(name: string): CoreSitePluginHandlerEntry | undefined {
    return this.entries().get(name);
  }

  removeSitePluginHandler(uniqueName: string): void {
    const stays = ({ plugin, handlerName }: CoreSitePluginHandlerEntry) =>
      this.getHandlerUniqueName(plugin, handlerName) !== uniqueName;
    this.entries.update((entries) => new Map([...entries].filter(([, entry]) => stays(entry))));
  }

  /** What was typed in a part needs its handler until the part is closed: that is done with what this answers. */
  openPart({ plugin, handlerName }: CoreSitePluginHandlerEntry): () => void {
    const name = this.getHandlerUniqueName(plugin, handlerName);
    this.openParts.push(name);
    return () => void this.openParts.splice(this.openParts.indexOf(name), 1);
  }

  hasOpenPart(uniqueName: string): boolean {
    return this.openParts.includes(uniqueName);
  }

  private keyOf(component: string, moduleId?: unknown): string {
    return `CoreSitePlugins:${component}:${moduleId === undefined ? '' : `${moduleId}:`}`;
  }
}
