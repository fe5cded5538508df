import type { Person, PlainText, UnixSeconds } from '@contract/common';
import type {
  Workshop,
  WorkshopAccess,
  WorkshopAssessment,
  WorkshopPhase,
  WorkshopSubmission,
  WorkshopTask,
} from '@contract/workshop';
import type { CoreFileEntry } from '@core/services/files.records';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';

export type AddonModWorkshopRecord = Workshop;
export type AddonModWorkshopAccessInfo = WorkshopAccess;
export type AddonModWorkshopAssessmentRecord = WorkshopAssessment;
export type AddonModWorkshopPhase = WorkshopPhase;
export type AddonModWorkshopPhaseTask = WorkshopTask;

/** Event: stored work of a workshop has left by itself. */
export const AUTO_SYNCED = 'addon_mod_workshop_autom_synced';

/** A submission as the screens show it. Its `id` is 0 while the site does not have it. */
export interface AddonModWorkshopSubmissionRecord extends Omit<WorkshopSubmission, 'attachmentfiles'> {
  readonly attachmentfiles: readonly CoreFileEntry[];
  readonly author?: Person;
  /** Who has given the feedback, or a grade of their own. */
  readonly evaluator?: Person;
  /** What the user has changed waits on the device. */
  readonly offline?: boolean;
  /** It is to be deleted as soon as the site is reached. */
  readonly deleted?: boolean;
}

/** What the user does with the own submission: writes, changes or deletes it. */
export interface AddonModWorkshopOfflineSubmission {
  readonly workshopid: number;
  readonly courseid: number;
  readonly cmid: number;
  /** Of the workshop. */
  readonly name: string;
  /** Null, as the content: the words stay as they are. */
  readonly title: PlainText | null;
  /** HTML. */
  readonly content: string | null;
  /** Null: the files stay as they are. */
  readonly attachments: CoreRowFiles | null;
  readonly deleting: boolean;
  /** `timemodified` of the site's submission when the user began; 0 when there was none. */
  readonly known: UnixSeconds;
  readonly timemodified: UnixSeconds;
}

/** Data of `SUBMISSION_CHANGED`. */
export interface AddonModWorkshopSubmissionChangedData {
  readonly workshopId: number;
}

/** Data of `ASSESSMENT_SAVED`. */
export interface AddonModWorkshopAssessmentSavedData {
  readonly workshopId: number;
  readonly assessmentId: number;
  /** Who has assessed, or evaluated the assessment. */
  readonly userId: number;
}
