import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonButton } from '@ionic/angular/ion-button';
import { hasWeight, showGrade } from '../workshop-helper.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopListedAssessment,
  AddonModWorkshopRecord,
} from '../workshop.records';

/** What somebody has said of a submission, in a list. A tap opens its page. */
@Component({
  selector: 'li[addon-mod-workshop-assessment]',
  imports: [
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonButton,
    NgTemplateOutlet,
  ],
  templateUrl: './assessment.html',
  styleUrl: '../submission/submission-row.scss',
})
export class AddonModWorkshopAssessmentComponent {
  readonly assessment = input.required<AddonModWorkshopListedAssessment>();
  readonly workshop = input.required<AddonModWorkshopRecord>();
  readonly access = input.required<AddonModWorkshopAccessInfo>();
  /** Its place among those of one reviewer, whose name would stand at each of them. */
  readonly position = input<number>();
  /** The user wants to make it, or to change it. */
  readonly assess = output<void>();

  private readonly nav = inject(CoreNavController);
  private readonly userId = inject(CoreSitesProvider).getCurrentSiteUserId();

  protected readonly showGrade = showGrade;
  protected readonly isAssessed = computed(() => showGrade(this.assessment().grade));
  protected readonly gradingGrade = computed(
    () => this.assessment().gradinggradeover ?? this.assessment().gradinggrade,
  );
  protected readonly hasWeight = hasWeight;
  protected readonly canSelfAssess = computed(
    () => this.assessment().reviewerid === this.userId && this.access().assessingallowed,
  );
  /** Teachers give weight to one that is still to come. */
  protected readonly canViewAssessment = computed(
    () => !this.canSelfAssess() && (this.isAssessed() || this.access().canallocate),
  );

  protected readonly gotoAssessment = action(() => {
    const { cmid: moduleId, course: courseId } = this.workshop();
    const params = { moduleId, courseId, assessmentId: this.assessment().assessmentid };
    return this.nav.push('AddonModWorkshopAssessmentPage', params);
  });
}
