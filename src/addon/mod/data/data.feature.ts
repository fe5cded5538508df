import type { CoreFeature } from '@core/feature';

export const dataFeature: CoreFeature = {
  pages: {
    AddonModDataIndexPage: () => import('./index/index.page').then((m) => m.AddonModDataIndexPage),
    AddonModDataEntryPage: () => import('./entry/entry.page').then((m) => m.AddonModDataEntryPage),
    AddonModDataSearchPage: () => import('./search/search.page').then((m) => m.AddonModDataSearchPage),
  },
  handlers: {
    row_data: () => import('./data-module.handler').then((m) => m.AddonModDataModuleHandler),
    mod_data: () => import('./data.handlers').then((m) => m.registerDataHandlers),
  },
};
