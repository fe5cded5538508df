/*
 * Names the page and the handlers of external tools, each behind a dynamic import, so that listing
 * them loads none of their code.
 */
import type { CoreFeature } from '@core/feature';

export const ltiFeature = {
  pages: {
    AddonModLtiIndexPage: () => import('./index/index.page').then((m) => m.AddonModLtiIndexPage),
  },
  handlers: {
    row_lti: () => import('./lti-module.handler').then((m) => m.AddonModLtiModuleHandler),
    mod_lti: () => import('./lti.handlers').then((m) => m.registerLtiHandlers),
  },
} satisfies CoreFeature;
