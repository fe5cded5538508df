import type { CoreFeature } from '@core/feature';

export const commentsFeature = {
  pages: {
    CoreCommentsViewerPage: () => import('./viewer/viewer.page').then((m) => m.CoreCommentsViewerPage),
  },
} satisfies CoreFeature;
