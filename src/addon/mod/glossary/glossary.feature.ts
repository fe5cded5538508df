import type { CoreFeature } from '@core/feature';
import { ENTRIES_TABLE } from './glossary.table';

export const glossaryFeature = {
  pages: {
    AddonModGlossaryIndexPage: () => import('./index/index.page').then((m) => m.AddonModGlossaryIndexPage),
    AddonModGlossaryEntryPage: () => import('./entry/entry.page').then((m) => m.AddonModGlossaryEntryPage),
    AddonModGlossaryEditPage: () => import('./edit/edit.page').then((m) => m.AddonModGlossaryEditPage),
  },
  unsentWork: [
    {
      table: ENTRIES_TABLE,
      legacyName: 'qva_mod_glossary_add_entry',
      sync: () => import('./glossary-sync.service').then((m) => m.AddonModGlossarySyncProvider),
    },
  ],
  handlers: {
    row_glossary: () => import('./glossary-module.handler').then((m) => m.AddonModGlossaryModuleHandler),
    mod_glossary: () => import('./glossary.handlers').then((m) => m.registerGlossaryHandlers),
  },
} satisfies CoreFeature;
