import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { AddonNotificationsMainMenuHandler } from './mainmenu.handler';

export const notificationsFeature = {
  pages: {
    AddonNotificationsListPage: () => import('./list/list.page').then((m) => m.AddonNotificationsListPage),
    AddonNotificationsSettingsPage: () =>
      import('./settings/settings.page').then((m) => m.AddonNotificationsSettingsPage),
  },
  register: () => inject(CoreMainMenuDelegate).registerHandler(new AddonNotificationsMainMenuHandler()),
  handlers: {
    CoreCronDelegate: () => import('./notifications.tasks').then((m) => m.registerNotificationsTasks),
    CoreLocalNotificationsProvider: () => import('./notifications.taps').then((m) => m.registerNotificationsTaps),
    CoreSettingsDelegate: () => import('./settings.handler').then((m) => m.registerNotificationsSettings),
  },
} satisfies CoreFeature;
