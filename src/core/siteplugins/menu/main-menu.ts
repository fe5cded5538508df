/*
 * Adds a plug-in's entry to the main menu, which opens the common plug-in page. Without display
 * data nothing is added and undefined is returned.
 */
import { inject } from '@angular/core';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { PLUGIN_PAGE, pluginPageParams, registerListEntry } from '../list-entry';
import type { CoreSitePluginRegister } from '../siteplugins.records';

/** After all that the app has itself, so that no tab moves. */
const PRIORITY = 100;

export const registerMainMenuHandler: CoreSitePluginRegister = (entry, registrar) =>
  registerListEntry(entry, registrar, 'main menu', inject(CoreMainMenuDelegate), ({ name, ...shown }) => {
    // Made once per registration, so that each call of `getDisplayData` hands out the same
    // parameters.
    const pageParams = pluginPageParams(entry, shown.title);
    return {
      name,
      priority: PRIORITY,
      isEnabled: () => true,
      getDisplayData: () => ({ ...shown, page: PLUGIN_PAGE, pageParams }),
    };
  });
