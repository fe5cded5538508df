import type { CoreFeature } from '@core/feature';

export const labelFeature: CoreFeature = {
  handlers: { mod_label: () => import('./label.handlers').then((m) => m.registerLabelHandlers) },
};
