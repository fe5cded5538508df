/*
 * Names the pages and handlers of the badges. Each stands behind a dynamic import, so its code is
 * loaded when the function is called and not with this object.
 */
import type { CoreFeature } from '@core/feature';

export const badgesFeature = {
  pages: {
    AddonBadgesIssuedBadgePage: () =>
      import('./issued-badge/issued-badge.page').then((m) => m.AddonBadgesIssuedBadgePage),
    AddonBadgesUserBadgesPage: () => import('./user-badges/user-badges.page').then((m) => m.AddonBadgesUserBadgesPage),
  },
  handlers: {
    CoreContentLinksDelegate: () => import('./badges.handlers').then((m) => m.registerBadgesLinkHandlers),
    CoreUserDelegate: () => import('./badges.handlers').then((m) => m.registerBadgesProfileHandlers),
  },
} satisfies CoreFeature;
