import { inject } from '@angular/core';
import type { CoreCourseOptionsDisplayData, CoreCourseOptionsHandler } from '@core/course/options.records';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { AddonCourseCompletionProvider } from './course-completion.service';

/** The own completion as a tab of the course page. */
export class AddonCourseCompletionCourseOptionHandler implements CoreCourseOptionsHandler {
  readonly name = 'AddonCourseCompletion';
  readonly priority = 200;

  private readonly completion = inject(AddonCourseCompletionProvider);
  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.completion.isPluginViewEnabled();
  }

  isEnabledForCourse(courseId: number): Promise<boolean> {
    return this.completion.hasReport(courseId, this.sites.getCurrentSiteUserId());
  }

  invalidateEnabledForCourse(courseId?: number): Promise<void> {
    return this.completion.invalidateReports(courseId);
  }

  getDisplayData({ id }: CoreCourseRecord): CoreCourseOptionsDisplayData {
    return {
      title: 'addon.coursecompletion.completionmenuitem',
      class: 'addon-coursecompletion-course-handler',
      component: () => import('./report/report').then((m) => m.AddonCourseCompletionReportComponent),
      componentData: { courseId: id },
    };
  }
}
