import type { CoreFeature } from '@core/feature';

export const resourceFeature = {
  pages: {
    AddonModResourceIndexPage: () => import('./index/index.page').then((m) => m.AddonModResourceIndexPage),
  },
  handlers: {
    row_resource: () => import('./resource-module.handler').then((m) => m.AddonModResourceModuleHandler),
    mod_resource: () => import('./resource.handlers').then((m) => m.registerResourceHandlers),
  },
} satisfies CoreFeature;
