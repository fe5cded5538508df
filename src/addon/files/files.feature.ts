import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { AddonFilesMainMenuHandler } from './mainmenu.handler';

export const filesFeature: CoreFeature = {
  pages: {
    AddonFilesListPage: () => import('./list/list.page').then((m) => m.AddonFilesListPage),
  },
  register: () => inject(CoreMainMenuDelegate).registerHandler(new AddonFilesMainMenuHandler()),
};
