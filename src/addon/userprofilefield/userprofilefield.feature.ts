/*
 * Ties the profile field delegate to a lazily imported function that registers its handlers.
 */
import type { CoreFeature } from '@core/feature';

export const userProfileFieldFeature = {
  handlers: {
    CoreUserProfileFieldDelegate: () =>
      import('./userprofilefield.handlers').then((m) => m.registerUserProfileFieldHandlers),
  },
} satisfies CoreFeature;
