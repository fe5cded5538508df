import type { CoreFeature } from '@core/feature';

export const messageOutputFeature = {
  pages: {
    AddonMessageOutputPushlaneDevicesPage: () =>
      import('./devices/devices.page').then((m) => m.AddonMessageOutputPushlaneDevicesPage),
  },
  handlers: {
    AddonMessageOutputDelegate: () => import('./pushlane.handler').then((m) => m.registerPushlane),
    plugin_AddonMessageOutputDelegate: () =>
      import('./site-processor.handler').then((m) => m.registerMessageOutputHandler),
  },
} satisfies CoreFeature;
