import type { CoreFeature } from '@core/navigation/feature';

export const splitViewFeature: CoreFeature = {
  pages: {
    CorePlaceholderPage: () => import('./placeholder.page').then((m) => m.CorePlaceholderPage),
  },
};
