import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { AddonNotificationsMainMenuHandler } from './mainmenu.handler';

export const notificationsFeature: CoreFeature = {
  pages: {
    AddonNotificationsListPage: () => import('./list/list.page').then((m) => m.AddonNotificationsListPage),
  },
  register: () => inject(CoreMainMenuDelegate).registerHandler(new AddonNotificationsMainMenuHandler()),
  handlers: { CoreCronDelegate: () => import('./notifications.tasks').then((m) => m.registerNotificationsTasks) },
};
