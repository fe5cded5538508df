import { inject, signal } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';
import { AddonCourseCompletionProvider } from './course-completion.service';

/** How far a participant is, for whoever may see it. */
export class AddonCourseCompletionUserHandler implements CoreUserProfileHandler {
  readonly name = 'AddonCourseCompletion';
  readonly priority = 200;

  private readonly completion = inject(AddonCourseCompletionProvider);
  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.completion.isPluginViewEnabled();
  }

  async isEnabledForUser(
    { id }: CoreUserProfile,
    courseId?: number,
    _navOptions?: CourseOptions,
    admOptions?: CourseOptions,
  ): Promise<boolean> {
    const isInCourse = !!courseId && courseId !== this.sites.getCurrentSiteHomeId();
    const maySee = id === this.sites.getCurrentSiteUserId() || admOptions?.['reports'];
    return isInCourse && !!maySee && this.completion.hasReport(courseId, id);
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: signal('checkbox-outline'),
      title: signal('addon.coursecompletion.viewcoursereport'),
      class: signal('addon-coursecompletion-user-handler'),
      action: (_event, navCtrl, { id }, courseId) =>
        navCtrl.push('AddonCourseCompletionReportPage', { courseId: courseId!, userId: id }),
    };
  }
}
