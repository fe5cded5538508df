/*
 * Declares the page, the unsent work and the handlers of choices. They stand behind functions with
 * dynamic imports, so their code loads when one is called; the table schema is imported at once.
 */
import type { CoreFeature } from '@core/feature';
import { CHOICE_TABLE } from './choice.table';

export const choiceFeature = {
  pages: {
    AddonModChoiceIndexPage: () => import('./index/index.page').then((m) => m.AddonModChoiceIndexPage),
  },
  unsentWork: [
    {
      table: CHOICE_TABLE,
      legacyName: 'qva_mod_choice_offline_responses',
      sync: () => import('./choice-sync.service').then((m) => m.AddonModChoiceSyncProvider),
    },
  ],
  handlers: {
    row_choice: () => import('./choice-module.handler').then((m) => m.AddonModChoiceModuleHandler),
    mod_choice: () => import('./choice.handlers').then((m) => m.registerChoiceHandlers),
  },
} satisfies CoreFeature;
