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
  AssignmentTexts,
} from '@contract/assignment';
import type { CoreParamsOf } from '@core/navigation/pages';
import type { CoreEventName } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import type { CoreAutoSynced } from '@core/sync/road';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';

export type AssignRecord = Assignment;
export type AssignSubmissionStatusRecord = AssignmentStatus;
export type AssignAttemptRecord = AssignmentAttempt;
export type AssignGradingSummary = AssignmentGradingSummary;
export type AssignParticipant = AssignmentParticipant;

/** Event: stored work of an assignment has left by itself. */
export const AUTO_SYNCED: CoreEventName<AssignSynced> = 'addon_mod_assign_autom_synced';

/** One part of a submission or of a feedback. Its files may wait on the device. */
export interface AssignPluginRecord extends Omit<AssignmentPlugin, 'fileareas'> {
  readonly fileareas: readonly { readonly area: string; readonly files: readonly CoreFileEntry[] }[];
  /** Set for feedback that waits on the device. */
  readonly isWaiting?: boolean;
}

export interface AssignFeedbackRecord extends Omit<AssignmentFeedback, 'plugins'> {
  readonly plugins: readonly AssignPluginRecord[];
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
export interface AssignPluginData extends AssignmentTexts {
  files_filemanager?: CoreRowFiles;
}

/** The named fields of an edit form. It holds those of all parts. */
export type AssignPluginInputData = Readonly<Record<string, string | boolean>>;

/** What a learner did in an assignment: saved, handed in, or both. */
export interface AssignOfflineSubmissionRecord {
  readonly assignid: number;
  readonly userid: number;
  readonly courseid: number;
  /** Earlier versions kept none. */
  readonly cmid: number | null;
  /** Of the assignment. */
  readonly name: string;
  /** What was changed. Empty when a draft of the site is only handed in. */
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
export interface AssignOfflineGradeRecord {
  readonly assignid: number;
  /** Who is graded. */
  readonly userid: number;
  readonly courseid: number;
  /** Of the assignment. */
  readonly name: string;
  /** Parameters of the page in which it is given. Earlier versions kept none. */
  readonly page: CoreParamsOf<'AddonModAssignSubmissionReviewPage'> | null;
  /** Who gets which grade, in words. Earlier versions kept none. */
  readonly summary: string | null;
  /** Points, or the value of a scale. Null: none. A text is what was typed and cannot be given. */
  readonly grade: number | string | null;
  /** Whether the learner may try again. */
  readonly addattempt: boolean;
  readonly applytoall: boolean;
  /** With whom the learner hands in; 0 for those in no group. Null where everybody does alone, and in earlier versions. */
  readonly team: number | null;
  /** The chosen values by item number. */
  readonly outcomes: Readonly<Record<number, number>>;
  /** What was changed. */
  readonly plugindata: AssignmentFeedbackData;
  /** When the work and its grade were changed last, as the teacher saw them. Earlier versions kept none. */
  readonly known: number | null;
  /** In seconds, when the grading began. */
  readonly timemodified: number;
}

/** Data of `AUTO_SYNCED`. */
export interface AssignSynced extends CoreAutoSynced {
  readonly assignId: number;
}

/** Data of the event of a saved grade. */
export interface AssignGradeChange {
  readonly assignmentId: number;
  /** Who has given it. */
  readonly userId: number;
}

/** Data of the event of work that a teacher reads, as the site has it now. */
export interface AssignSubmissionReading {
  readonly assignmentId: number;
  /** Whose work it is. */
  readonly userId: number;
  readonly submission: AssignSubmissionRecord;
}

/** Data of the events of saving and handing in. */
export interface AssignSubmissionChange {
  readonly assignmentId: number;
  readonly submissionId: number;
  readonly userId: number;
}
