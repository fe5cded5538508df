import type { CoreFeature } from '@core/feature';

export const urlFeature = {
  pages: {
    AddonModUrlIndexPage: () => import('./index/index.page').then((m) => m.AddonModUrlIndexPage),
  },
  handlers: {
    row_url: () => import('./url-module.handler').then((m) => m.AddonModUrlModuleHandler),
    mod_url: () => import('./url.handlers').then((m) => m.registerUrlHandlers),
  },
} satisfies CoreFeature;
