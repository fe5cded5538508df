/*
 * Names the page and the handlers of the folder activity, each behind a dynamic import so that its
 * code loads only when asked for.
 */
import type { CoreFeature } from '@core/feature';

export const folderFeature = {
  pages: {
    AddonModFolderIndexPage: () => import('./index/index.page').then((m) => m.AddonModFolderIndexPage),
  },
  handlers: {
    row_folder: () => import('./folder-module.handler').then((m) => m.AddonModFolderModuleHandler),
    mod_folder: () => import('./folder.handlers').then((m) => m.registerFolderHandlers),
  },
} satisfies CoreFeature;
