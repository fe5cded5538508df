/*
 * Adds an entry to a participant's profile that opens the grades of that user in the course. The
 * site must have the function that reads grade items, and then each user and course is checked on
 * its own.
 */
import { inject, signal } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';

/** The grades of a participant, for whoever may see them. */
export class CoreGradesUserHandler implements CoreUserProfileHandler {
  readonly name = 'CoreGrades';
  readonly priority = 400;

  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_grade_get_items') ?? false;
  }

  isEnabledForUser(
    { id }: CoreUserProfile,
    courseId?: number,
    _navOptions?: CourseOptions,
    admOptions?: CourseOptions,
  ): boolean {
    // A profile opened without a course, or from the site home, has no course grades to show.
    const isInCourse = !!courseId && courseId !== this.sites.getCurrentSiteHomeId();
    // People do not get the entry on their own profile. Missing options count as no permission.
    return isInCourse && id !== this.sites.getCurrentSiteUserId() && (admOptions?.['gradebook'] ?? false);
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: signal('stats'),
      title: signal('core.grades.viewgrades'),
      class: signal('core-grades-user-handler'),
      // `courseId` is there because `isEnabledForUser` refuses a profile without one.
      action: (_event, navCtrl, { id }, courseId) =>
        navCtrl.push('CoreGradesCourseSplitPage', { courseId: courseId!, userId: id }),
    };
  }
}
