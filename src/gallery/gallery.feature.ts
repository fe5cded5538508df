import type { CoreFeature } from '@core/navigation/feature';

/**
 * Shows the building blocks of the app, each in its states on a page of its own, which opens at /gallery/NAME, too. It is
 * part of the development build only.
 */
export const galleryFeature: CoreFeature = {
  pages: {
    GalleryPage: () => import('./gallery.page').then((m) => m.GalleryPage),
    icons: () => import('./examples/icons').then((m) => m.IconsExample),
  },
};
