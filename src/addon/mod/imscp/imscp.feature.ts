/*
 * Lists the page and the handlers of imscp as dynamic imports, each started when its function is
 * called.
 */
import type { CoreFeature } from '@core/feature';

export const imscpFeature = {
  pages: {
    AddonModImscpIndexPage: () => import('./index/index.page').then((m) => m.AddonModImscpIndexPage),
  },
  handlers: {
    row_imscp: () => import('./imscp-module.handler').then((m) => m.AddonModImscpModuleHandler),
    mod_imscp: () => import('./imscp.handlers').then((m) => m.registerImscpHandlers),
  },
} satisfies CoreFeature;
