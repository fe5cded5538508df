/*
 * Registers the page and the handlers of books behind dynamic imports, so that their code loads
 * when an entry is called.
 */
import type { CoreFeature } from '@core/feature';

export const bookFeature = {
  pages: {
    AddonModBookIndexPage: () => import('./index/index.page').then((m) => m.AddonModBookIndexPage),
  },
  handlers: {
    row_book: () => import('./book-module.handler').then((m) => m.AddonModBookModuleHandler),
    mod_book: () => import('./book.handlers').then((m) => m.registerBookHandlers),
  },
} satisfies CoreFeature;
