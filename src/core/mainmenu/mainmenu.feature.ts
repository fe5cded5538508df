/*
 * Maps the navigation names of the two menu pages to dynamic imports, so that neither page's code
 * loads before its function is called.
 */
import type { CoreFeature } from '@core/feature';

export const mainMenuFeature = {
  pages: {
    CoreMainMenuPage: () => import('./menu/menu.page').then((m) => m.CoreMainMenuPage),
    CoreMainMenuMorePage: () => import('./more/more.page').then((m) => m.CoreMainMenuMorePage),
  },
} satisfies CoreFeature;
