import type { CoreFeature } from '@core/feature';

export const splitViewFeature = {
  pages: {
    CorePlaceholderPage: () => import('./placeholder.page').then((m) => m.CorePlaceholderPage),
  },
} satisfies CoreFeature;
