import type { CoreFeature } from '@core/feature';

export const folderFeature: CoreFeature = {
  pages: {
    AddonModFolderIndexPage: () => import('./index/index.page').then((m) => m.AddonModFolderIndexPage),
  },
  handlers: { mod_folder: () => import('./folder.handlers').then((m) => m.registerFolderHandlers) },
};
