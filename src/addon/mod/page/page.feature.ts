import type { CoreFeature } from '@core/feature';

export const pageFeature = {
  pages: {
    AddonModPageIndexPage: () => import('./index/index.page').then((m) => m.AddonModPageIndexPage),
  },
  handlers: {
    row_page: () => import('./page-module.handler').then((m) => m.AddonModPageModuleHandler),
    mod_page: () => import('./page.handlers').then((m) => m.registerPageHandlers),
  },
} satisfies CoreFeature;
