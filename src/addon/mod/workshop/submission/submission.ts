/*
 * Shows a whole submission with its text, files, feedback and grades, built on the inputs and the
 * navigation of the base class. Its main work is turning the raw grades of the submission and the
 * maximum values of the workshop into lines for the grades component, which drops the lines
 * without a grade.
 */
import { Component, booleanAttribute, computed, input } from '@angular/core';
import { CoreFileListComponent } from '@core/components/file/file-list';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateDayOrTimePipe } from '@core/pipes/date-day-or-time';
import { AddonModWorkshopTeacherFeedbackComponent } from '../evaluation/teacher-feedback';
import { canAddFeedback } from '../workshop-helper.service';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonModWorkshopGradesComponent, type AddonModWorkshopShownGrade } from './grades';
import { AddonModWorkshopSubmissionBase } from './submission-base';

/** One submission, whole. */
@Component({
  selector: 'addon-mod-workshop-submission',
  imports: [
    AddonModWorkshopGradesComponent,
    AddonModWorkshopTeacherFeedbackComponent,
    CoreDateDayOrTimePipe,
    CoreExternalContentDirective,
    CoreFileListComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreTranslatePipe,
  ],
  templateUrl: './submission.html',
  styleUrl: './submission.scss',
})
export class AddonModWorkshopSubmissionComponent extends AddonModWorkshopSubmissionBase {
  /** Whether a button leads to its page. */
  readonly viewDetails = input(false, { transform: booleanAttribute });

  protected readonly component = AddonModWorkshopProvider.COMPONENT;
  /** Then a form holds the feedback. */
  protected readonly canAddFeedback = computed(() => canAddFeedback(this.workshop(), this.access()));
  /**
   * Lines may be without a grade here, since the grades component filters them. With 60 of 80
   * calculated and 75 set by a teacher, the first line holds 60 as replaced and the second 75 as
   * replacing.
   */
  protected readonly grades = computed<readonly AddonModWorkshopShownGrade[]>(() => {
    const { submissiongrade, submissiongradeover, gradinggrade } = this.submission();
    const { grade: highest, gradinggrade: highestForAssessing } = this.workshop();
    // Depends on the same test that lets the teacher's line show, so a grade is struck through
    // only when its replacement stands below it.
    const state = this.isOverridden() ? 'replaced' : undefined;
    const forAssessing = { name: 'addon.mod_workshop.gradinggradeof', highest: highestForAssessing };
    // The order is that on screen. The grade for assessing is added only for those who may view
    // all submissions. The teacher's line can carry its state at all times, as it does not show
    // without a grade.
    return [
      { name: 'addon.mod_workshop.submissiongradeof', highest, grade: submissiongrade, state },
      { name: 'addon.mod_workshop.gradeover', grade: submissiongradeover, state: 'replacing' },
      ...(this.access().canviewallsubmissions ? [{ ...forAssessing, grade: gradinggrade }] : []),
    ];
  });
}
