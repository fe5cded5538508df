import type { CoreFeature } from '@core/feature';

export const contentLinksFeature = {
  pages: {
    CoreContentLinksChooseSitePage: () =>
      import('./choose-site/choose-site.page').then((m) => m.CoreContentLinksChooseSitePage),
  },
} satisfies CoreFeature;
