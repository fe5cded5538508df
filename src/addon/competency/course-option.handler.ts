/*
 * Offers a course tab with the competencies when the site supports them and the course has at
 * least one. The check reads the same course data through AddonCompetencyProvider that the tab's
 * component shows, and invalidating it makes a later check ask again. The component is imported
 * when its function is called, not with this handler.
 */
import { inject } from '@angular/core';
import type { CoreCourseOptionsDisplayData, CoreCourseOptionsHandler } from '@core/course/options.records';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreError } from '@core/services/error';
import { AddonCompetencyProvider } from './competency.service';

/** What a course teaches, as a tab of the course page. */
export class AddonCompetencyCourseOptionHandler implements CoreCourseOptionsHandler {
  readonly name = 'AddonCompetency';
  readonly priority = 300;

  private readonly competencies = inject(AddonCompetencyProvider);

  isEnabled(): boolean {
    return this.competencies.areCourseCompetenciesAvailable();
  }

  /** Most courses name no competencies. */
  async isEnabledForCourse(courseId: number): Promise<boolean> {
    try {
      return (await this.competencies.getCourseCompetencies(courseId)).statistics.competencycount > 0;
    } catch (error) {
      // A refusal hides the tab. Other failures say nothing about the course, so the tab stays.
      return !CoreError.isRefusal(error);
    }
  }

  invalidateEnabledForCourse(courseId?: number): Promise<void> {
    return this.competencies.invalidateCourses(courseId);
  }

  getDisplayData({ id }: CoreCourseRecord): CoreCourseOptionsDisplayData {
    return {
      title: 'addon.competency.competencies',
      class: 'addon-competency-course-handler',
      component: () => import('./course/course').then((m) => m.AddonCompetencyCourseComponent),
      componentData: { courseId: id },
    };
  }
}
