import { Component, booleanAttribute, computed, input } from '@angular/core';
import { CoreFileListComponent } from '@core/components/file/file-list';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateDayOrTimePipe } from '@core/pipes/date-day-or-time';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { showGrade } from '../workshop-helper.service';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonModWorkshopSubmissionBase } from './submission-base';

/** One submission, whole. */
@Component({
  selector: 'addon-mod-workshop-submission',
  imports: [
    CoreDateDayOrTimePipe,
    CoreExternalContentDirective,
    CoreFileListComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
  ],
  templateUrl: './submission.html',
  styleUrl: './submission.scss',
})
export class AddonModWorkshopSubmissionComponent extends AddonModWorkshopSubmissionBase {
  /** Whether a button leads to its page. */
  readonly viewDetails = input(false, { transform: booleanAttribute });

  protected readonly component = AddonModWorkshopProvider.COMPONENT;
  protected readonly hasGrades = computed(() => {
    const { submissiongrade, gradinggrade } = this.submission();
    const isAssessingShown = this.access().canviewallsubmissions && showGrade(gradinggrade);
    return showGrade(submissiongrade) || this.isOverridden() || isAssessingShown;
  });
}
