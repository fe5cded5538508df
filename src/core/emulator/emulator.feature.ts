/*
 * Names the capture page and the upgrade handler through loader functions, so importing this
 * record loads neither.
 */
import type { CoreFeature } from '@core/feature';

export const emulatorFeature = {
  pages: {
    CoreEmulatorCaptureMediaPage: () =>
      import('./capture-media/capture-media.page').then((m) => m.CoreEmulatorCaptureMediaPage),
  },
  handlers: { CoreUpdateManagerProvider: () => import('./emulator.upgrade').then((m) => m.registerEmulatorUpgrade) },
} satisfies CoreFeature;
