import type { CoreFeature } from '@core/feature';
import { LAST_PLACES } from './content/last-places.table';
import { COURSE_STATUS } from './course-status.table';
import { CHECK_UPDATES_TIMES } from './course-updates.table';

export const courseFeature = {
  pages: {
    CoreCourseSectionPage: () => import('./section/section.page').then((m) => m.CoreCourseSectionPage),
    CoreCourseSectionSelectorPage: () =>
      import('./section-selector/section-selector.page').then((m) => m.CoreCourseSectionSelectorPage),
    CoreCourseUnsupportedModulePage: () =>
      import('./unsupported-module/unsupported-module.page').then((m) => m.CoreCourseUnsupportedModulePage),
  },
  readings: { CoreCourseSectionPage: () => import('./course-contents.service').then((m) => m.readCourseContents) },
  siteTables: [COURSE_STATUS, CHECK_UPDATES_TIMES, LAST_PLACES],
  handlers: {
    CoreCourseFormatDelegate: () =>
      import('./single-activity/single-activity-format.handler').then((m) => m.registerSingleActivityFormat),
    CoreUpdateManagerProvider: () => import('./course.upgrade').then((m) => m.registerCourseUpgrade),
  },
} satisfies CoreFeature;
