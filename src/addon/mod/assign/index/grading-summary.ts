import { Component, computed, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { followClock } from '@core/sites/site-clock.service';
import type { AssignGradingSummary, AssignRecord } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { roundDuration } from '../submission/submission-state';

interface Entry {
  /** Translation key. */
  readonly text: string;
  readonly count: number;
  /** Of those in the list that it opens. Missing: everybody. */
  readonly status?: string;
}

/** How far a class has come with an assignment, for the teacher. Each count opens the list of those it counts. */
@Component({
  selector: 'addon-mod-assign-grading-summary',
  imports: [CoreDateFormatPipe, CoreIconComponent, CoreNoteComponent, CoreTranslatePipe],
  templateUrl: './grading-summary.html',
})
export class AddonModAssignGradingSummaryComponent {
  readonly assign = input.required<AssignRecord>();
  readonly summary = input.required<AssignGradingSummary>();

  private readonly nav = inject(CoreNavController);
  private readonly now = followClock();
  private readonly time = inject(CoreTimeUtilsProvider);

  /** In seconds, until the work is due; negative after that. */
  private readonly left = computed(() => this.assign().duedate - this.now());
  /** Empty once the time is up. */
  protected readonly timeRemaining = computed(() =>
    this.left() > 0 ? this.time.formatTime(roundDuration(this.left())) : '',
  );
  /** Translation key. Nothing before the work is due, and when it may come at any time. */
  protected readonly lateSubmissions = computed(() => {
    const { cutoffdate } = this.assign();
    if (this.left() > 0 || !cutoffdate) {
      return undefined;
    }
    const isOpen = cutoffdate > this.now();
    return isOpen ? 'addon.mod_assign.latesubmissionsaccepted' : 'addon.mod_assign.nomoresubmissionsaccepted';
  });
  protected readonly entries = computed(() => {
    const { teamsubmission, submissiondrafts } = this.assign();
    const summary = this.summary();
    const entries: (Entry | false)[] = [
      summary.participantcount > 0 && {
        text: `addon.mod_assign.${teamsubmission ? 'numberofteams' : 'numberofparticipants'}`,
        count: summary.participantcount,
      },
      summary.submissionsenabled &&
        submissiondrafts && {
          text: 'addon.mod_assign.numberofdraftsubmissions',
          count: summary.submissiondraftscount,
          status: AddonModAssignProvider.SUBMISSION_STATUS_DRAFT,
        },
      summary.submissionsenabled && {
        text: 'addon.mod_assign.numberofsubmittedassignments',
        count: summary.submissionssubmittedcount,
        status: AddonModAssignProvider.SUBMISSION_STATUS_SUBMITTED,
      },
      summary.submissionsenabled &&
        !teamsubmission && {
          text: 'addon.mod_assign.numberofsubmissionsneedgrading',
          count: summary.submissionsneedgradingcount,
          status: AddonModAssignProvider.NEED_GRADING,
        },
    ];
    return entries.filter((entry) => entry !== false);
  });

  protected readonly goToSubmissionList = action((status?: string) => {
    const { cmid: moduleId, course: courseId } = this.assign();
    return this.nav.push('AddonModAssignSubmissionListPage', { moduleId, courseId, status });
  });
}
