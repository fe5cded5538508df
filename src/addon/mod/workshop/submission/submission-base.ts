/*
 * Holds what the components that show a submission share: their inputs, the test for a grade set
 * by a teacher, and the way to the page of the submission. Subclasses add their own template and
 * derive further values from the same inputs.
 */
import { Directive, computed, inject, input } from '@angular/core';
import type { WorkshopAssessment } from '@contract/workshop';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { showGrade } from '../workshop-helper.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from '../workshop.records';

/** What shows a submission, whole or as a row, and leads to its page. */
@Directive()
export abstract class AddonModWorkshopSubmissionBase {
  readonly submission = input.required<AddonModWorkshopSubmissionRecord>();
  readonly workshop = input.required<AddonModWorkshopRecord>();
  readonly access = input.required<AddonModWorkshopAccessInfo>();
  /** The user's own one, where the submission is to be assessed. */
  readonly assessment = input<Pick<WorkshopAssessment, 'id' | 'grade'> & { readonly offline?: boolean }>();

  private readonly nav = inject(CoreNavController);

  protected readonly showGrade = showGrade;
  /**
   * Asks the same `showGrade` that decides which grades are listed, so both agree on when an
   * overriding grade exists.
   */
  protected readonly isOverridden = computed(() => showGrade(this.submission().submissiongradeover));

  protected readonly gotoSubmission = action(() => {
    const { cmid, course } = this.workshop();
    // Stays undefined where the user has no assessment here, and the page then opens without one
    // to fill in or read.
    const assessmentId = this.assessment()?.id;
    const params = { moduleId: cmid, courseId: course, submissionId: this.submission().id, assessmentId };
    return this.nav.push('AddonModWorkshopSubmissionPage', params);
  });
}
