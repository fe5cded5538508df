import type { CoreFeature } from '@core/feature';

export const splitViewFeature: CoreFeature = {
  pages: {
    CorePlaceholderPage: () => import('./placeholder.page').then((m) => m.CorePlaceholderPage),
  },
};
