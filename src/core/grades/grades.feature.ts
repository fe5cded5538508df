/*
 * Tells the app which pages and handlers the grades bring. Pages, course option and profile
 * handler sit behind dynamic imports, so their code is loaded when one of these functions is
 * called. Only the main menu handler is imported directly.
 */
import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { CoreGradesMainMenuHandler } from './mainmenu.handler';

export const gradesFeature = {
  pages: {
    CoreGradesCoursePage: () => import('./course/course.page').then((m) => m.CoreGradesCoursePage),
    CoreGradesCourseSplitPage: () => import('./course/course-split.page').then((m) => m.CoreGradesCourseSplitPage),
    CoreGradesCoursesPage: () => import('./courses/courses.page').then((m) => m.CoreGradesCoursesPage),
    CoreGradesGradePage: () => import('./grade/grade.page').then((m) => m.CoreGradesGradePage),
  },
  // Needs an injection context, for the delegate and for the handler, which injects a service as
  // it is created.
  register: () => inject(CoreMainMenuDelegate).registerHandler(new CoreGradesMainMenuHandler()),
  handlers: {
    CoreCourseOptionsDelegate: () => import('./grades.handlers').then((m) => m.registerGradesCourseOptions),
    CoreUserDelegate: () => import('./grades.handlers').then((m) => m.registerGradesProfileHandlers),
  },
} satisfies CoreFeature;
