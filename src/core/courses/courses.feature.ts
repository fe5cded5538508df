import { inject } from '@angular/core';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import type { CoreFeature } from '@core/feature';
import { CoreCoursesMainMenuHandler } from './mainmenu.handler';

export const coursesFeature: CoreFeature = {
  pages: {
    CoreCoursesMyCoursesPage: () => import('./my-courses/my-courses.page').then((m) => m.CoreCoursesMyCoursesPage),
  },
  register: () => inject(CoreMainMenuDelegate).registerHandler(new CoreCoursesMainMenuHandler()),
  handlers: { CoreContentLinksDelegate: () => import('./courses.handlers').then((m) => m.registerCoursesHandlers) },
};
