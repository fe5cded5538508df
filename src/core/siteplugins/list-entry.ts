import { inject } from '@angular/core';
import type { CoreParamsOf } from '@core/navigation/pages';
import { CoreLoggerProvider } from '@core/services/logger.service';
import type { CoreDelegateBase, CoreDelegateHandler } from '@core/sites/delegate-base';
import type { CoreSitePluginsRegistrar } from './siteplugins-registrar.service';
import type { CoreSitePluginHandlerEntry } from './siteplugins.records';

export const PLUGIN_PAGE = 'CoreSitePluginsPluginPage';

/** What an entry shows in the list of the app that the delegate fills. */
export interface CoreSitePluginListEntry {
  /** Of the handler. */
  readonly name: string;
  /** Translation key. */
  readonly title: string;
  readonly icon: string;
  readonly class: string;
}

/**
 * For plug-ins that add an entry to a list of the app. `place` names the list in the log.
 *
 * @param isTitled whether the title of the plug-in shows there
 */
export function registerListEntry<Handler extends CoreDelegateHandler>(
  entry: CoreSitePluginHandlerEntry,
  registrar: CoreSitePluginsRegistrar,
  place: string,
  delegate: CoreDelegateBase<Handler>,
  makeHandler: (shown: CoreSitePluginListEntry) => Handler,
  isTitled = true,
): string | undefined {
  if (!registrar.hasDisplayData(entry, isTitled)) {
    return undefined;
  }
  const { plugin, handlerSchema, initResult } = entry;
  const logger = inject(CoreLoggerProvider).getInstance('CoreSitePluginsRegistrar');
  logger.debug(`Register site plugin in ${place} delegate:`, plugin, handlerSchema, initResult);
  const name = registrar.nameOf(entry);
  const { icon, class: cssClass } = handlerSchema.displaydata!;
  registrar.join(delegate, makeHandler({ name, title: registrar.titleOf(entry), icon, class: cssClass }));
  return name;
}

/** The parameters with which the page shows what the handler's main method answers. */
export function pluginPageParams(
  { plugin, handlerSchema, initResult }: CoreSitePluginHandlerEntry,
  title: string,
  args: Readonly<Record<string, unknown>> = {},
): CoreParamsOf<typeof PLUGIN_PAGE> {
  return { title, component: plugin.component, method: handlerSchema.method, args, initResult };
}
