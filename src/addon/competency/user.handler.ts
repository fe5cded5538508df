/*
 * Adds an entry to another user's profile that leads to their competencies in a course or to their
 * learning plans. isInCourse() decides between the two, both when access is checked and when the
 * entry is built, so the entry opens what was checked.
 */
import { inject, signal } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';
import { AddonCompetencyHelperProvider } from './competency-helper.service';
import { AddonCompetencyProvider } from './competency.service';

/** The competencies of another user in a course or, outside of courses, their learning plans, for whoever may see them. */
export class AddonCompetencyUserHandler implements CoreUserProfileHandler {
  readonly name = 'AddonCompetency';
  readonly priority = 300;

  private readonly competencies = inject(AddonCompetencyProvider);
  private readonly helper = inject(AddonCompetencyHelperProvider);
  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.competencies.arePlansAvailable() || this.competencies.areCourseCompetenciesAvailable();
  }

  /** Only the site knows who looks after whom. */
  async isEnabledForUser({ id }: CoreUserProfile, courseId?: number): Promise<boolean> {
    if (this.helper.isOwn(id)) {
      return false;
    }
    // Access is found out by asking for the data itself. In a course at least one competency is
    // needed; for plans an answer is enough, even an empty list.
    const isOffered = this.isInCourse(courseId)
      ? this.competencies.getCourseCompetencies(courseId, id).then(({ statistics }) => statistics.competencycount > 0)
      : this.competencies.getLearningPlans(id).then(() => true);
    // Any failure hides the entry, unlike the course tab, which goes away on a refusal alone.
    return isOffered.catch(() => false);
  }

  getDisplayData({ id: userId }: CoreUserProfile, courseId?: number): CoreUserProfileDisplayData {
    const isInCourse = this.isInCourse(courseId);
    return {
      icon: signal('map'),
      title: signal(`addon.competency.${isInCourse ? 'competencies' : 'learningplans'}`),
      class: signal('addon-competency-handler'),
      action: (_event, navCtrl) =>
        isInCourse
          ? navCtrl.push('AddonCompetencyCourseCompetenciesPage', { courseId, userId })
          : navCtrl.push('AddonCompetencyPlanListPage', { userId }),
    };
  }

  /**
   * The site's home counts as no course: with a home id of 1, course 1 leads to the plans and
   * course 5 to its competencies. A missing id or 0 leads to the plans too.
   */
  private isInCourse(courseId?: number): courseId is number {
    return !!courseId && courseId !== this.sites.getCurrentSiteHomeId();
  }
}
