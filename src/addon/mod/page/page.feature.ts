import type { CoreFeature } from '@core/navigation/feature';

export const pageFeature: CoreFeature = {
  pages: {
    AddonModPageIndexPage: () => import('./index/index.page').then((m) => m.AddonModPageIndexPage),
  },
  handlers: () => import('./page.handlers').then((m) => m.registerPageHandlers),
};
