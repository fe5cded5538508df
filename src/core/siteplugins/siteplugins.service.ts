import type { SitePlugin, SitePluginContent, SitePluginHandler } from '@contract/plugins';

export interface CoreSitePluginHandlerSchema extends SitePluginHandler {
  /** What the handler's `method` gave when it was registered. */
  methodTemplates?: SitePluginContent['templates'];
  /** What the script of that answer gave: functions by name. */
  methodJSResult?: Readonly<Record<string, unknown>>;
}

export interface CoreSitePluginHandlerEntry {
  readonly plugin: SitePlugin;
  /** The name within the plug-in. */
  readonly handlerName: string;
  readonly handlerSchema: CoreSitePluginHandlerSchema;
  /** What the handler's `init` gave. */
  readonly initResult?: SitePluginContent;
}

/** The handlers that the plug-ins of a site bring. They count only while the account that delivered them is current. */
export abstract class CoreSitePluginsProvider {
  /** The name of the handler in the app's delegates. */
  abstract getHandlerUniqueName(plugin: SitePlugin, handlerName: string): string;

  /** Under the handler's unique name or, when it serves a type, under that: "certificate", "qtype_essay". */
  abstract setSitePluginHandler(name: string, entry: CoreSitePluginHandlerEntry): void;

  abstract getSitePluginHandler(name: string): CoreSitePluginHandlerEntry | undefined;
}
