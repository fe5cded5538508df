import type { CoreFeature } from '@core/navigation/feature';

export const userProfileFieldFeature: CoreFeature = {
  handlers: () => import('./userprofilefield.handlers').then((m) => m.registerUserProfileFieldHandlers),
};
