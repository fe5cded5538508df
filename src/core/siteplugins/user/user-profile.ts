import { inject, signal } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { PLUGIN_PAGE, pluginPageParams, registerListEntry } from '../list-entry';
import type { CoreSitePluginRegister } from '../siteplugins.records';

const PRIORITY = 30;

export const registerUserProfileHandler: CoreSitePluginRegister = (entry, registrar) => {
  const homeId = inject(CoreSitesProvider).getCurrentSiteHomeId();
  return registerListEntry(entry, registrar, 'user profile', inject(CoreUserDelegate), ({ name, ...shown }) => ({
    name,
    priority: PRIORITY,
    isEnabled: () => true,
    isEnabledForUser: () => true,
    getDisplayData: () => ({
      icon: signal(shown.icon),
      title: signal(shown.title),
      class: signal(shown.class),
      action: (_event, navCtrl, { id: userid }, courseid = homeId) =>
        navCtrl.push(PLUGIN_PAGE, pluginPageParams(entry, shown.title, { courseid, userid })),
    }),
  }));
};
