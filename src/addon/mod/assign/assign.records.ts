import type {
  Assignment,
  AssignmentAttempt,
  AssignmentFeedback,
  AssignmentPlugin,
  AssignmentStatus,
  AssignmentSubmission,
  AssignmentSubmissionData,
} from '@contract/assignment';
import type { CoreFileEntry } from '@core/services/files.records';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';

export type AssignRecord = Assignment;
export type AssignSubmissionStatusRecord = AssignmentStatus;
export type AssignAttemptRecord = AssignmentAttempt;
export type AssignFeedbackRecord = AssignmentFeedback;

/** One part of a submission or of a feedback. Its files may wait on the device. */
export interface AssignPluginRecord extends Omit<AssignmentPlugin, 'fileareas'> {
  readonly fileareas: readonly { readonly area: string; readonly files: readonly CoreFileEntry[] }[];
}

export interface AssignSubmissionRecord extends Omit<AssignmentSubmission, 'plugins'> {
  readonly plugins: readonly AssignPluginRecord[];
}

/** What the parts of a submission put together for one save. Files are uploaded, or kept, with it. */
export interface AssignPluginData extends Omit<AssignmentSubmissionData, 'files_filemanager'> {
  files_filemanager?: CoreRowFiles;
}

/** The named fields of an edit form. It holds those of all parts. */
export type AssignPluginInputData = Readonly<Record<string, string | boolean>>;

/** What a learner did in an assignment: saved, handed in, or both. */
export interface AssignOfflineSubmissionRecord {
  readonly assignid: number;
  readonly userid: number;
  readonly courseid: number;
  /** Of the assignment. */
  readonly name: string;
  /** Empty when a draft of the site is only handed in. */
  readonly plugindata: AssignPluginData;
  /** `timemodified` of the site's submission when the edit began. */
  readonly onlinetimemodified: number;
  /** Whether a draft is handed in, too. */
  readonly submitted: boolean;
  readonly submissionstatement: boolean;
  /** In seconds, when it was written. */
  readonly timemodified: number;
}

/** Data of the events of saving and handing in. */
export interface AssignSubmissionChange {
  readonly assignmentId: number;
  readonly submissionId: number;
  readonly userId: number;
}
