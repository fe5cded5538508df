import { inject } from '@angular/core';
import { PLUGIN_PAGE, pluginPageParams, registerListEntry } from '@core/siteplugins/list-entry';
import type { CoreSitePluginRegister } from '@core/siteplugins/siteplugins.records';
import { AddonMessageOutputDelegate } from './messageoutput-delegate.service';

/** Below those of the app. */
const PRIORITY = 100;

/** The settings of a processor that a plug-in of the site has brought. */
export const registerMessageOutputHandler: CoreSitePluginRegister = (entry, registrar) =>
  registerListEntry(
    entry,
    registrar,
    'message output',
    inject(AddonMessageOutputDelegate),
    ({ name, title, icon }) => ({
      name,
      processorName: entry.plugin.component.replace('message_', ''),
      isEnabled: () => true,
      getDisplayData: () => ({
        label: title,
        icon,
        priority: PRIORITY,
        page: PLUGIN_PAGE,
        pageParams: pluginPageParams(entry, title),
      }),
    }),
  );
