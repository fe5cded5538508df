import type { SitePlugin, SitePluginContent, SitePluginHandler } from '@contract/plugins';
import type { CoreSitePluginsRegistrar } from './siteplugins-registrar.service';

/** What the script of a plug-in gave: functions by name. */
export type CoreSitePluginFunctions = Readonly<Record<string, unknown>>;

export interface CoreSitePluginHandlerSchema extends SitePluginHandler {
  /** What the handler's `method` gave when it was registered. */
  methodTemplates?: SitePluginContent['templates'];
  methodJSResult?: CoreSitePluginFunctions;
}

export interface CoreSitePluginHandlerEntry {
  readonly plugin: SitePlugin;
  /** The name within the plug-in. */
  readonly handlerName: string;
  readonly handlerSchema: CoreSitePluginHandlerSchema;
  /** What the handler's `init` gave. */
  readonly initResult?: SitePluginContent;
}

/** What the main method of a plug-in gave. */
export interface CoreSitePluginMethodResult {
  readonly templates: SitePluginContent['templates'];
  readonly jsResult?: CoreSitePluginFunctions;
}

/**
 * Makes a plug-in's handler one of its delegate, with `inject` at hand. Answers the name under which its parts find it;
 * nothing when the handler is ignored.
 */
export type CoreSitePluginRegister = (
  entry: CoreSitePluginHandlerEntry,
  registrar: CoreSitePluginsRegistrar,
) => string | undefined | Promise<string | undefined>;
