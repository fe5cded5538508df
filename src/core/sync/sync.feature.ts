import type { CoreFeature } from '@core/navigation/feature';

export const syncFeature: CoreFeature = {
  handlers: () => import('./sync.handlers').then((m) => m.registerSyncHandlers),
};
