import type { SitePlugin } from '@contract/plugins';
import { z } from 'zod';
import { roleIn } from '../../course-access';
import { refuse } from '../../failure';
import { users } from '../../file-access';
import { SITE_CONTEXT } from '../../files';
import { type UserCall, text } from '../../functions/define';
import { MAKERS_COURSE } from '../../seed/makers-course';
import type { KeepingFeature } from '../feature';
import type { PluginPlan } from './plan';
import { SAMPLES } from './samples';

/** Tests switch a plug-in with `installed`. */
interface StoredPlugin {
  id: number;
  component: string;
  installed: boolean;
  /** Addresses of its style sheets, by handler. */
  styles: Readonly<Record<string, string>>;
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
        if (!plan || !Object.hasOwn(plan.methods, method)) {
          refuse('notfound', 'There is no such plug-in here.');
        }
        return { templates: [], javascript: '', data: {}, ...plan.methods[method](call, args) };
      },
    },
  },
  files: { 'core_plugin/styles': users },
  seed: (school) => ({
    plugins: SAMPLES.map(({ component, installed = true, stylesheets = {}, seed }, index) => {
      seed?.(school);
      const styles = Object.entries(stylesheets).map(([handler, content]) => {
        const name = `${component}-${handler}.css`;
        return [handler, school.files.add(SITE_CONTEXT, 'core_plugin', 'styles', name, 'text/css', content)];
      });
      return { id: index + 1, component, installed, styles: Object.fromEntries(styles) };
    }),
  }),
};

function pluginsOf(call: UserCall): [PluginPlan, StoredPlugin][] {
  const { courses, plugins } = call.site.records;
  const course = courses.find(({ fullname }) => fullname === MAKERS_COURSE.fullname)!;
  const isTrying = roleIn(call, course.id) !== undefined;
  return plugins
    .filter(({ installed }) => installed && isTrying)
    .map((stored) => [SAMPLES.find(({ component }) => component === stored.component)!, stored]);
}

function describe({ component, addon, strings, handlers }: PluginPlan, { styles }: StoredPlugin): SitePlugin {
  const withStyles = Object.entries(handlers).map(([name, handler]) => [
    name,
    name in styles ? { ...handler, styles: { url: styles[name], version: '1' } } : handler,
  ]);
  return { component, addon, strings, handlers: Object.fromEntries(withStyles) };
}
