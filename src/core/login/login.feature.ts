import type { CoreFeature } from '@core/navigation/feature';

export const loginFeature: CoreFeature = {
  pages: {
    CoreLoginInitPage: () => import('./init/init.page').then((m) => m.CoreLoginInitPage),
  },
};
