import { inject } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import type { CoreCourseOptionsDisplayData, CoreCourseOptionsHandler } from '@core/course/options.records';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** The own grades as a tab of the course page. */
export class CoreGradesCourseOptionHandler implements CoreCourseOptionsHandler {
  readonly name = 'CoreGrades';
  readonly priority = 400;

  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_grade_get_items') ?? false;
  }

  isEnabledForCourse(_courseId: number, navOptions?: CourseOptions): boolean {
    return navOptions?.['grades'] ?? true;
  }

  getDisplayData({ id }: CoreCourseRecord): CoreCourseOptionsDisplayData {
    return {
      title: 'core.grades.grades',
      class: 'core-grades-course-handler',
      component: () => import('./course/course').then((m) => m.CoreGradesCourseComponent),
      componentData: { courseId: id, userId: this.sites.getCurrentSiteUserId() },
    };
  }
}
