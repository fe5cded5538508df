import type { CoreEventName } from '@core/services/events.service';
import type { Markup, Person, PlainText, UnixSeconds } from '@contract/common';
import type {
  Workshop,
  WorkshopAccess,
  WorkshopAssessment,
  WorkshopAssessmentData,
  WorkshopListedAssessment,
  WorkshopPhase,
  WorkshopSubmission,
  WorkshopTask,
} from '@contract/workshop';
import type { CoreParamsOf } from '@core/navigation/pages';
import type { CoreDownloadableFile, CoreFileEntry } from '@core/services/files.records';
import type { CoreAutoSynced } from '@core/sync/road';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';
import type { AddonModWorkshopAnswer } from './assessment-strategy/strategy.records';

export type AddonModWorkshopRecord = Workshop;
export type AddonModWorkshopAccessInfo = WorkshopAccess;
export type AddonModWorkshopAssessmentRecord = WorkshopAssessment;
export type AddonModWorkshopPhase = WorkshopPhase;
export type AddonModWorkshopPhaseTask = WorkshopTask;

/** Event: stored work of a workshop has left by itself. */
export const AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_workshop_autom_synced';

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

export interface AddonModWorkshopAssessmentPeople {
  readonly reviewer?: Person;
  /** Who has told the reviewer something about it, or given a grade of their own. */
  readonly evaluator?: Person;
}

/** An assessment in the lists of a submission. */
export interface AddonModWorkshopListedAssessment extends WorkshopListedAssessment, AddonModWorkshopAssessmentPeople {
  /** What the user has said in it, or of it, waits on the device. */
  readonly offline?: boolean;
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
  /** Those of the site's submission. They come along when that was deleted, and the user wants to keep it after all. */
  readonly onlinefiles?: readonly CoreDownloadableFile[] | null;
  readonly deleting: boolean;
  /** `timemodified` of the site's submission when the user began; 0 when there was none. */
  readonly known: UnixSeconds;
  readonly timemodified: UnixSeconds;
}

/** What the user says of the work of somebody else. */
export interface AddonModWorkshopOfflineAssessment {
  readonly assessmentid: number;
  readonly workshopid: number;
  readonly courseid: number;
  /** Of the workshop. */
  readonly name: string;
  /** Title of the submission. */
  readonly about: PlainText;
  /** Parameters of the page in which it was written. */
  readonly page: CoreParamsOf<'AddonModWorkshopSubmissionPage'> | null;
  /** One for each criterion, as the form holds them. */
  readonly answers: readonly AddonModWorkshopAnswer[];
  /** The same as people read them. */
  readonly summary: Markup;
  /** The same as the site takes them. Null while the form is not complete. */
  readonly data: WorkshopAssessmentData | null;
  readonly feedbackauthor: Markup;
  /** Null: the files stay as they are. */
  readonly attachments: CoreRowFiles | null;
  /** Null from those who do not allocate the work. */
  readonly weight: number | null;
  /** `timemodified` of the site's assessment when the user began. */
  readonly known: UnixSeconds;
}

/** What teachers evaluate: a submission, or somebody's assessment of one. */
export interface AddonModWorkshopEvaluated {
  readonly kind: 'submission' | 'assessment';
  readonly itemid: number;
  /** Title of the submission, or name of the reviewer. */
  readonly about: PlainText;
}

/** What a teacher says and decides about it. */
export interface AddonModWorkshopOfflineEvaluation extends AddonModWorkshopEvaluated {
  readonly workshopid: number;
  readonly courseid: number;
  readonly cmid: number;
  /** Of the workshop. */
  readonly name: string;
  readonly text: Markup;
  /** Takes the place of the calculated one; empty for none. */
  readonly grade: string;
  /** Of a submission. */
  readonly published: boolean;
  /** Of an assessment. */
  readonly weight: number;
  /** `timemodified` of the item when the teacher began. */
  readonly known: UnixSeconds;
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
