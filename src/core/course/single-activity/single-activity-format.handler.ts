import { inject } from '@angular/core';
import type { CoreCourseModuleRecord, CoreCourseSectionRecord } from '../course.records';
import { CoreCourseFormatDelegate } from '../format-delegate.service';
import { CoreCourseModuleDelegate } from '../module-delegate.service';

/** The format of courses that consist of one activity. */
export function registerSingleActivityFormat(): void {
  const modules = inject(CoreCourseModuleDelegate);
  inject(CoreCourseFormatDelegate).registerHandler({
    name: 'CoreCourseFormatSingleActivity',
    format: 'singleactivity',
    isEnabled: () => true,
    courseFormatComponent: () => import('./single-activity').then((m) => m.CoreCourseFormatSingleActivityComponent),
    displayRefresher(_course, sections) {
      const module = findSingleModule(sections);
      return !module || module.uservisible === false || modules.showsRefresherInSingleActivity(module);
    },
    displayEnableDownload: () => false,
    displaySectionSelector: () => false,
    canViewAllSections: () => false,
  });
}

/** The first one, should there be several. */
export function findSingleModule(sections: readonly CoreCourseSectionRecord[]): CoreCourseModuleRecord | undefined {
  return sections.find(({ modules }) => modules?.length)?.modules?.[0];
}
