/*
 * Names two loaders for label, its row handler and its other registrations, without a page.
 */
import type { CoreFeature } from '@core/feature';

export const labelFeature = {
  handlers: {
    row_label: () => import('./label-module.handler').then((m) => m.AddonModLabelModuleHandler),
    mod_label: () => import('./label.handlers').then((m) => m.registerLabelHandlers),
  },
} satisfies CoreFeature;
