import { isRefused, isReplaced } from '@core/sync/row-state';
import type { AssignOpenedSubmission } from '../assign-helper.service';
import type { AssignAttemptRecord, AssignRecord } from '../assign.records';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** How long there is until the due date, or how far from it the work came. */
export interface AssignTimeRemaining {
  /** Translation key of a text with the duration; nothing when the duration says it all. */
  readonly key?: string;
  readonly seconds: number;
  readonly isLate: boolean;
}

/** What a learner may do with the submission, and what is told about it. Times are in seconds. */
export interface AssignSubmissionState {
  readonly isSubmittedForGrading: boolean;
  readonly canEdit: boolean;
  readonly canSubmit: boolean;
  readonly timeRemaining?: AssignTimeRemaining;
  /** Since when submissions are taken, while they are not. */
  readonly fromDate: number;
}

/** All of it follows from what the site says now. */
export function readState(
  assign: AssignRecord,
  attempt: AssignAttemptRecord | undefined,
  { submission, stored, hasDraft }: AssignOpenedSubmission,
  now: number,
): AssignSubmissionState {
  const isSubmittedForGrading = submission.status === 'submitted';
  const canEdit = attempt?.canedit ?? false;
  const isStoredDraft = stored !== undefined && !isRefused(stored) && !stored.submitted && assign.submissiondrafts;
  const dueDate = assign.duedate && Math.max(assign.duedate, attempt?.extensionduedate ?? 0);
  return {
    isSubmittedForGrading,
    // What was written can be found though the site takes no more. Where there are two versions the user chooses first.
    canEdit: stored ? !isReplaced(stored) : canEdit || hasDraft,
    // Nobody hands in the version before the one that they are writing.
    canSubmit: !hasDraft && (stored ? isStoredDraft && canEdit : (attempt?.cansubmit ?? false)),
    timeRemaining: dueDate ? measure(dueDate, isSubmittedForGrading ? submission.timemodified : 0, now) : undefined,
    fromDate: assign.allowsubmissionsfrom > now ? assign.allowsubmissionsfrom : 0,
  };
}

function measure(dueDate: number, submitted: number, now: number): AssignTimeRemaining {
  const left = dueDate - (submitted || now);
  const isLate = left < 0;
  const keys = submitted ? ['submittedearly', 'submittedlate'] : [undefined, 'overdue'];
  const key = keys[Number(isLate)];
  return { key: key && `addon.mod_assign.${key}`, seconds: roundDuration(Math.abs(left)), isLate };
}

/** Nobody plans days ahead by the second. */
export function roundDuration(seconds: number): number {
  const unit = seconds >= DAY ? HOUR : seconds >= HOUR ? MINUTE : 1;
  return Math.floor(seconds / unit) * unit;
}
