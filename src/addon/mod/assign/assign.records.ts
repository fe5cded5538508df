import type {
  Assignment,
  AssignmentAttempt,
  AssignmentFeedback,
  AssignmentFeedbackData,
  AssignmentGradingSummary,
  AssignmentParticipant,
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
export type AssignGradingSummary = AssignmentGradingSummary;
export type AssignParticipant = AssignmentParticipant;

/** Event: stored work of an assignment has left by itself. */
export const AUTO_SYNCED = 'addon_mod_assign_autom_synced';

/** One part of a submission or of a feedback. Its files may wait on the device. */
export interface AssignPluginRecord extends Omit<AssignmentPlugin, 'fileareas'> {
  readonly fileareas: readonly { readonly area: string; readonly files: readonly CoreFileEntry[] }[];
}

export interface AssignSubmissionRecord extends Omit<AssignmentSubmission, 'plugins'> {
  readonly plugins: readonly AssignPluginRecord[];
}

/** One learner in the list of those who take part, with the last submission; its `id` is 0 when there is none. */
export interface AssignSubmissionEntry extends AssignSubmissionRecord {
  /** Whose it is: the site knows status and grade under this id, also those of hidden learners. */
  readonly submitid: number;
  /** While identities are hidden. Name and picture are missing then. */
  readonly blindid?: number;
  readonly userfullname?: string;
  readonly userprofileimageurl?: string;
  /** Missing for learners in no group, or in several. */
  readonly groupname?: string;
  readonly manyGroups: boolean;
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

/** What a teacher gives one learner, or the learner's whole team. */
export interface AssignGivenGrade {
  /** Points, or the value of a scale. Null: none. */
  readonly grade: number | null;
  /** Whether the learner may try again. */
  readonly addattempt: boolean;
  readonly applytoall: boolean;
  /** The chosen values by item number. */
  readonly outcomes: Readonly<Record<number, number>>;
  readonly plugindata: AssignmentFeedbackData;
  /** `gradeddate` of the site when the grading began; 0 when there was no grade yet. */
  readonly onlinegradeddate: number;
}

export interface AssignOfflineGradeRecord extends Omit<AssignGivenGrade, 'onlinegradeddate'> {
  readonly assignid: number;
  /** Who is graded. */
  readonly userid: number;
  readonly courseid: number;
  /** Of the assignment. */
  readonly name: string;
  /** The previous app kept none. */
  readonly onlinegradeddate: number | null;
  /** In seconds, when it was written. */
  readonly timemodified: number;
}

/** Data of `AUTO_SYNCED`, besides the item. */
export interface AssignSynced {
  readonly assignId: number;
}

/** Data of the event of a saved grade. */
export interface AssignGradeChange {
  readonly assignmentId: number;
  /** Who has given it. */
  readonly userId: number;
}

/** Data of the events of saving and handing in. */
export interface AssignSubmissionChange {
  readonly assignmentId: number;
  readonly submissionId: number;
  readonly userId: number;
}
