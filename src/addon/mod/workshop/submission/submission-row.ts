/*
 * Shows a submission as one list item, taking its inputs and the way to its page from the base
 * class. It adds just the one grade that a row has room for.
 */
import { Component, computed } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateDayOrTimePipe } from '@core/pipes/date-day-or-time';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { AddonModWorkshopSubmissionBase } from './submission-base';

/** A submission in a list. A tap opens its page, one on the picture the profile of its author. */
@Component({
  selector: 'li[addon-mod-workshop-submission-row]',
  imports: [
    CoreDateDayOrTimePipe,
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
  ],
  templateUrl: './submission-row.html',
  styleUrl: './submission-row.scss',
})
export class AddonModWorkshopSubmissionRowComponent extends AddonModWorkshopSubmissionBase {
  /**
   * A teacher's grade wins over the calculated one. Because of `??` a 0 given by the teacher
   * counts too: 0 over 80 gives 0, while null or undefined over 80 gives 80.
   */
  protected readonly grade = computed(() => this.submission().submissiongradeover ?? this.submission().submissiongrade);
}
