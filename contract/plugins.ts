import type { NoArgs } from './common';

export interface SitePluginHandler {
  /** Name of the app's delegate that takes the handler. */
  delegate: string;
  /** `title` is the key of one of the plug-in's strings. Activities have names of their own in its place. */
  displaydata?: { title?: string; icon: string; class: string };
  /** Gives the handler's main template and script. */
  method?: string;
  /** Runs once, when the handler is registered. */
  init?: string;
  styles?: { url: string; version: string };
  /** What to call ahead for offline use: arguments by method name. */
  offlinefunctions?: Record<string, unknown>;
}

export interface SitePlugin {
  component: string;
  /** Begins the keys of the plug-in's strings. */
  addon: string;
  /** By language and key. */
  strings: Record<string, Record<string, string>>;
  handlers: Record<string, SitePluginHandler>;
}

export interface SitePluginContent {
  templates: { html: string }[];
  javascript: string;
  /** Values for the template. */
  data: Record<string, unknown>;
}

export interface PluginFunctions {
  core_plugin_get_plugins: { args: NoArgs; answer: { plugins: SitePlugin[] } };
  core_plugin_get_content: {
    args: { component: string; method: string; args: Record<string, unknown> };
    answer: SitePluginContent;
  };
}
