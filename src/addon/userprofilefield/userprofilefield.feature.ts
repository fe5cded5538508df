import type { CoreFeature } from '@core/feature';

export const userProfileFieldFeature: CoreFeature = {
  handlers: {
    CoreUserProfileFieldDelegate: () =>
      import('./userprofilefield.handlers').then((m) => m.registerUserProfileFieldHandlers),
  },
};
