import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { FILES_TABLE } from './files.table';
import { AddonFilesMainMenuHandler } from './mainmenu.handler';

export const filesFeature = {
  pages: {
    AddonFilesListPage: () => import('./list/list.page').then((m) => m.AddonFilesListPage),
  },
  unsentWork: [
    { table: FILES_TABLE, sync: () => import('./files-sync.service').then((m) => m.AddonFilesSyncProvider) },
  ],
  register: () => inject(CoreMainMenuDelegate).registerHandler(new AddonFilesMainMenuHandler()),
} satisfies CoreFeature;
