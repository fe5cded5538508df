/*
 * Tells the app which plug-ins the site has and runs their methods on request. The plans hold the
 * code and texts, while the records hold what can change: whether a plug-in is installed and where
 * its files lie. pluginsOf joins the two by component and is the gate for both calls, so a plug-in
 * that is not listed cannot be asked for content either.
 */
import type { SitePlugin, SitePluginHandler } from '@contract/plugins';
import mime from 'mime';
import { z } from 'zod';
import { refuse } from '../../failure';
import { learners, users } from '../../file-access';
import { SITE_CONTEXT } from '../../files';
import { type UserCall, text } from '../../functions/define';
import { triesPlugins } from '../../trial-class';
import type { KeepingFeature } from '../feature';
import type { PluginPlan } from './plan';
import { SAMPLES } from './samples';

/** Tests switch a plug-in with `installed`. */
interface StoredPlugin {
  id: number;
  component: string;
  installed: boolean;
  /** Addresses of its files, by name. */
  files: Readonly<Record<string, string>>;
}

/** The school tries its plug-ins with one class. Others never hear of them. */
export const pluginsFeature: KeepingFeature<{ plugins: StoredPlugin[] }> = {
  functions: {
    core_plugin_get_plugins: {
      params: {},
      answer: (_, call) => ({ plugins: pluginsOf(call).map(([plan, stored]) => describe(plan, stored)) }),
    },
    core_plugin_get_content: {
      params: { component: text, method: text, args: z.record(z.string(), z.unknown()) },
      answer({ component, method, args }, call) {
        const [plan] = pluginsOf(call).find(([, stored]) => stored.component === component) ?? [];
        // The method name comes with the call. hasOwn keeps inherited names such as 'toString'
        // from being taken for methods of the plan.
        if (!plan || !Object.hasOwn(plan.methods, method)) {
          refuse('notfound', 'There is no such plug-in here.');
        }
        // The defaults come first, so a method returns just the parts it has, and the answer still
        // has all of them.
        return { templates: [], javascript: '', data: {}, ...plan.methods[method](call, args) };
      },
    },
  },
  files: {
    'core_plugin/files': users,
    // What their activities consist of.
    ...Object.fromEntries(SAMPLES.map(({ component }) => [`${component}/content`, learners])),
  },
  seed: (school) => ({
    plugins: SAMPLES.map(({ component, installed = true, files = {}, seed }, index) => {
      // The plug-in's own seed runs for each sample, installed or not, so a test can switch one on
      // later and find its data.
      seed?.(school);
      const addresses = Object.entries(files).map(([name, content]) => {
        const place = [SITE_CONTEXT, 'core_plugin', 'files', `${component}/${name}`] as const;
        return [name, school.files.add(...place, mime.getType(name)!, content)];
      });
      return { id: index + 1, component, installed, files: Object.fromEntries(addresses) };
    }),
  }),
};

function pluginsOf(call: UserCall): [PluginPlan, StoredPlugin][] {
  const isTrying = triesPlugins(call);
  // Outside the trial class the list is empty, as if nothing were installed.
  return call.site.records.plugins
    .filter(({ installed }) => installed && isTrying)
    .map((stored) => [SAMPLES.find(({ component }) => component === stored.component)!, stored]);
}

function describe({ component, addon, strings, handlers }: PluginPlan, { files }: StoredPlugin): SitePlugin {
  // An icon or style sheet that names one of the plug-in's files becomes that file's address.
  // Other names stay: 'restaurant' is no file of the lunch plug-in and goes out as it is.
  const complete = ({ displaydata, styles, ...handler }: SitePluginHandler): SitePluginHandler => ({
    ...handler,
    ...(displaydata && { displaydata: { ...displaydata, icon: files[displaydata.icon] ?? displaydata.icon } }),
    ...(styles && { styles: { ...styles, url: files[styles.url] ?? styles.url } }),
  });
  const completed = Object.entries(handlers).map(([name, handler]) => [name, complete(handler)]);
  return { component, addon, strings, handlers: Object.fromEntries(completed) };
}
