import { inject, signal } from '@angular/core';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';
import { AddonCompetencyHelperProvider } from './competency-helper.service';
import { AddonCompetencyProvider } from './competency.service';

/** The learning plans of another user, for whoever may see them. */
export class AddonCompetencyUserHandler implements CoreUserProfileHandler {
  readonly name = 'AddonCompetency';
  readonly priority = 300;

  private readonly competencies = inject(AddonCompetencyProvider);
  private readonly helper = inject(AddonCompetencyHelperProvider);

  isEnabled(): boolean {
    return this.competencies.arePlansAvailable();
  }

  /** Only the site knows who looks after whom. */
  async isEnabledForUser({ id }: CoreUserProfile): Promise<boolean> {
    if (this.helper.isOwn(id)) {
      return false;
    }
    return this.competencies.getLearningPlans(id).then(
      () => true,
      () => false,
    );
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: signal('map'),
      title: signal('addon.competency.learningplans'),
      class: signal('addon-competency-handler'),
      action: (_event, navCtrl, { id }) => navCtrl.push('AddonCompetencyPlanListPage', { userId: id }),
    };
  }
}
