/*
 * Declares the pages, the unsent work and the handlers of the database activity. Pages, sync
 * service and handlers stand behind dynamic imports, so their code loads when a function here is
 * called; the table alone is imported at once.
 */
import type { CoreFeature } from '@core/feature';
import { DATA_ENTRY_TABLE } from './data.table';

/**
 * `satisfies` checks the shape and still keeps the literal keys in the type.
 */
export const dataFeature = {
  pages: {
    AddonModDataIndexPage: () => import('./index/index.page').then((m) => m.AddonModDataIndexPage),
    AddonModDataEntryPage: () => import('./entry/entry.page').then((m) => m.AddonModDataEntryPage),
    AddonModDataEditPage: () => import('./edit/edit.page').then((m) => m.AddonModDataEditPage),
    AddonModDataSearchPage: () => import('./search/search.page').then((m) => m.AddonModDataSearchPage),
  },
  unsentWork: [
    {
      table: DATA_ENTRY_TABLE,
      sync: () => import('./data-sync.service').then((m) => m.AddonModDataSyncProvider),
    },
  ],
  handlers: {
    row_data: () => import('./data-module.handler').then((m) => m.AddonModDataModuleHandler),
    mod_data: () => import('./data.handlers').then((m) => m.registerDataHandlers),
    CoreUpdateManagerProvider: () => import('./data.upgrade').then((m) => m.registerDataUpgrade),
  },
} satisfies CoreFeature;
