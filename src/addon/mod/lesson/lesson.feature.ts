/*
 * Ties the lesson code to the app through one declarative object that names its pages, database
 * tables, synchronisation and handlers. Each piece of code sits behind a dynamic import, so
 * loading the object does not load pages or services; only the table definitions come in directly.
 */
import type { CoreFeature } from '@core/feature';
import { PAGE_ATTEMPTS_TABLE, PASSWORD_TABLE, RETAKES_FINISHED_TABLE, RETAKES_TABLE } from './lesson.tables';

export const lessonFeature = {
  pages: {
    AddonModLessonIndexPage: () => import('./index/index.page').then((m) => m.AddonModLessonIndexPage),
    AddonModLessonPlayerPage: () => import('./player/player.page').then((m) => m.AddonModLessonPlayerPage),
    AddonModLessonMenuModalPage: () =>
      import('./menu-modal/menu-modal.page').then((m) => m.AddonModLessonMenuModalPage),
    AddonModLessonPasswordModalPage: () =>
      import('./password-modal/password-modal.page').then((m) => m.AddonModLessonPasswordModalPage),
    AddonModLessonUserRetakePage: () =>
      import('./user-retake/user-retake.page').then((m) => m.AddonModLessonUserRetakePage),
  },
  siteTables: [PASSWORD_TABLE, PAGE_ATTEMPTS_TABLE, RETAKES_FINISHED_TABLE],
  unsentWork: [
    {
      table: RETAKES_TABLE,
      legacyName: 'qva_mod_lesson_retakes',
      // The retakes table is named here and not among siteTables, next to the service that sends
      // its rows.
      sync: () => import('./lesson-sync.service').then((m) => m.AddonModLessonSyncProvider),
    },
  ],
  handlers: {
    row_lesson: () => import('./lesson-module.handler').then((m) => m.AddonModLessonModuleHandler),
    // Resolves to a plain function that registers several handlers itself.
    mod_lesson: () => import('./lesson.handlers').then((m) => m.registerLessonHandlers),
    CoreUpdateManagerProvider: () => import('./lesson.upgrade').then((m) => m.registerLessonUpgrade),
  },
} satisfies CoreFeature;
