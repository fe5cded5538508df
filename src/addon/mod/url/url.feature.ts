import type { CoreFeature } from '@core/feature';

export const urlFeature: CoreFeature = {
  pages: {
    AddonModUrlIndexPage: () => import('./index/index.page').then((m) => m.AddonModUrlIndexPage),
  },
  handlers: { mod_url: () => import('./url.handlers').then((m) => m.registerUrlHandlers) },
};
