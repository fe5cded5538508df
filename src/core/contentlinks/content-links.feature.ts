import type { CoreFeature } from '@core/feature';

export const contentLinksFeature: CoreFeature = {
  pages: {
    CoreContentLinksChooseSitePage: () =>
      import('./choose-site/choose-site.page').then((m) => m.CoreContentLinksChooseSitePage),
  },
};
