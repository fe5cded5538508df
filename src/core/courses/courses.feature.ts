/*
 * Declares what the courses area adds to the app: its pages by name, a first reading for the
 * overview page, the main menu entry and the link handlers. Pages and link handlers sit behind
 * dynamic imports, so their code loads on demand, while the menu handler is imported directly and
 * comes with this module.
 */
import { inject } from '@angular/core';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import type { CoreFeature } from '@core/feature';
import { CoreCoursesMainMenuHandler } from './mainmenu.handler';

export const coursesFeature = {
  pages: {
    // The keys are the names that navigation uses, as in push('CoreCoursesCoursePreviewPage'), so
    // renaming one breaks its callers without a compile error where the name is a plain string.
    CoreCoursesAvailableCoursesPage: () =>
      import('./available-courses/available-courses.page').then((m) => m.CoreCoursesAvailableCoursesPage),
    CoreCoursesCategoriesPage: () => import('./categories/categories.page').then((m) => m.CoreCoursesCategoriesPage),
    CoreCoursesCoursePreviewPage: () =>
      import('./course-preview/course-preview.page').then((m) => m.CoreCoursesCoursePreviewPage),
    CoreCoursesMyCoursesPage: () => import('./my-courses/my-courses.page').then((m) => m.CoreCoursesMyCoursesPage),
    CoreCoursesMyOverviewPage: () => import('./my-overview/my-overview.page').then((m) => m.CoreCoursesMyOverviewPage),
    CoreCoursesSearchPage: () => import('./search/search.page').then((m) => m.CoreCoursesSearchPage),
    CoreCoursesSelfEnrolPasswordPage: () =>
      import('./self-enrol-password/self-enrol-password.page').then((m) => m.CoreCoursesSelfEnrolPasswordPage),
  },
  readings: { CoreCoursesMyOverviewPage: () => import('./my-overview/my-overview.page').then((m) => m.readFirstTab) },
  // Uses inject(), so it has to be called within an injection context.
  register: () => inject(CoreMainMenuDelegate).registerHandler(new CoreCoursesMainMenuHandler()),
  handlers: { CoreContentLinksDelegate: () => import('./courses.handlers').then((m) => m.registerCoursesHandlers) },
} satisfies CoreFeature;
