import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { CoreSiteHomeMainMenuHandler } from './mainmenu.handler';

export const siteHomeFeature = {
  pages: {
    CoreSiteHomeIndexPage: () => import('./index/index.page').then((m) => m.CoreSiteHomeIndexPage),
  },
  register: () => inject(CoreMainMenuDelegate).registerHandler(new CoreSiteHomeMainMenuHandler()),
} satisfies CoreFeature;
