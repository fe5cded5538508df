/*
 * Adds a plug-in's row to the settings, which opens the common plug-in page. Without display data
 * nothing is added and undefined is returned.
 */
import { inject } from '@angular/core';
import { CoreSettingsDelegate } from '@core/settings/settings-delegate.service';
import { PLUGIN_PAGE, pluginPageParams, registerListEntry } from '../list-entry';
import type { CoreSitePluginRegister } from '../siteplugins.records';

const PRIORITY = 100;

export const registerSettingsHandler: CoreSitePluginRegister = (entry, registrar) =>
  registerListEntry(entry, registrar, 'settings', inject(CoreSettingsDelegate), ({ name, ...shown }) => {
    // One record: the list finds the row of the open page by it.
    const row = { ...shown, page: PLUGIN_PAGE as typeof PLUGIN_PAGE, params: pluginPageParams(entry, shown.title) };
    // Hands out `row` itself; a copy made here would be another object at each call.
    return { name, priority: PRIORITY, isEnabled: () => true, getDisplayData: () => row };
  });
