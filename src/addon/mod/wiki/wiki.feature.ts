/*
 * Names the pages, the unsent rows and the handlers of wikis for the app. The imports are inside
 * functions, so that code loads only when one is called.
 */
import type { CoreFeature } from '@core/feature';
import { NEW_PAGES_TABLE } from './wiki.table';

/**
 * `satisfies` checks the shape but keeps the exact keys in the type.
 */
export const wikiFeature = {
  pages: {
    AddonModWikiIndexPage: () => import('./index/index.page').then((m) => m.AddonModWikiIndexPage),
    AddonModWikiEditPage: () => import('./edit/edit.page').then((m) => m.AddonModWikiEditPage),
  },
  unsentWork: [
    {
      table: NEW_PAGES_TABLE,
      legacyName: 'qva_mod_wiki_new_pages_store',
      sync: () => import('./wiki-sync.service').then((m) => m.AddonModWikiSyncProvider),
    },
  ],
  handlers: {
    row_wiki: () => import('./wiki-module.handler').then((m) => m.AddonModWikiModuleHandler),
    mod_wiki: () => import('./wiki.handlers').then((m) => m.registerWikiHandlers),
  },
} satisfies CoreFeature;
