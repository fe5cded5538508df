/*
 * Maps the names of the viewer pages to functions that import them, so a page's code is loaded
 * when its function is called.
 */
import type { CoreFeature } from '@core/feature';

/**
 * satisfies checks the shape against CoreFeature but keeps the exact page names in the type.
 */
export const viewerFeature = {
  pages: {
    CoreViewerImagePage: () => import('./image/image.page').then((m) => m.CoreViewerImagePage),
    CoreViewerMediaPage: () => import('./media/media.page').then((m) => m.CoreViewerMediaPage),
    CoreViewerTextPage: () => import('./text/text.page').then((m) => m.CoreViewerTextPage),
    CoreViewerIframePage: () => import('./iframe/iframe.page').then((m) => m.CoreViewerIframePage),
  },
} satisfies CoreFeature;
