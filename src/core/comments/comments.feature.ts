import type { CoreFeature } from '@core/feature';

export const commentsFeature: CoreFeature = {
  pages: {
    CoreCommentsViewerPage: () => import('./viewer/viewer.page').then((m) => m.CoreCommentsViewerPage),
  },
};
