import type { Activity, Done, Markup, PlainText, SiteFile, UnixSeconds } from './common';

export interface Workshop extends Activity {
  /** The same as `coursemodule`. */
  cmid: number;
  /** 10 to 50. */
  phase: number;
  instructauthors: string;
  instructreviewers: string;
  conclusion: string;
  grade: number;
  gradinggrade: number;
  maxbytes: number;
  nattachments: number;
  submissionfiletypes: string;
  strategy: string;
  /** 0: off, 1: optional, 2: required. */
  overallfeedbackmode: 0 | 1 | 2;
  overallfeedbackfiles: number;
  overallfeedbackmaxbytes: number;
}

export interface WorkshopAccess {
  canviewallsubmissions: boolean;
  canallocate: boolean;
  canoverridegrades: boolean;
  canpublishsubmissions: boolean;
  /** By role, whatever the phase. */
  canSubmit: boolean;
  /** By role, whatever the phase. */
  canAssess: boolean;
  assessingallowed: boolean;
  creatingsubmissionallowed: boolean;
  modifyingsubmissionallowed: boolean;
}

export interface WorkshopTask {
  code: string;
  title: PlainText;
  details?: string;
  /** null: has no state, "": not done, "info": information only, "1": done. */
  completed: null | '' | 'info' | '1';
  link?: string;
}

export interface WorkshopPhase {
  code: number;
  title: PlainText;
  tasks: WorkshopTask[];
  switchUrl?: string;
}

export interface WorkshopAssessment {
  id: number;
  reviewerid: number;
  grade?: number;
  gradinggrade?: number;
  gradinggradeover?: number;
  gradinggradeoverby: number;
  weight: number;
  feedbackauthor: string;
  feedbackattachmentfiles: SiteFile[];
  feedbackreviewer: string;
  timemodified: UnixSeconds;
}

export interface WorkshopListedAssessment extends Omit<WorkshopAssessment, 'id'> {
  assessmentid: number;
}

/** Its grades come only when the phase shows them. */
export interface WorkshopSubmission {
  id: number;
  workshopid: number;
  authorid: number;
  title: PlainText;
  content: string;
  attachmentfiles: SiteFile[];
  /** When its author last changed it. */
  timemodified: UnixSeconds;
  /** When a teacher last evaluated it. Missing before that, and for learners. */
  gradeddate?: UnixSeconds;
  published: boolean;
  submissiongrade?: number;
  submissiongradeover?: number;
  gradinggrade?: number;
  feedbackauthor: string;
  /** Id of the user who set the grade by hand; 0 for none. */
  gradeoverby: number;
  reviewedby: WorkshopListedAssessment[];
  reviewedbycount: number;
  reviewerof: WorkshopListedAssessment[];
  reviewerofcount: number;
}

/** One criterion, with the fields that the strategy has. */
export interface WorkshopFormField {
  number: number;
  description?: string;
  dimensionid?: number;
  grade?: number;
  weight?: number;
  grade0?: string;
  grade1?: string;
  fields?: { levelid: number; definition: string }[];
}

export interface WorkshopFormValue {
  grade?: string;
  peercomment?: string;
  gradeid?: number;
  chosenlevelid?: number;
}

export interface WorkshopAssessmentForm {
  fields: WorkshopFormField[];
  /** One for each field. */
  current: WorkshopFormValue[];
  /** One for each field; `scale` has the labels joined by ",". */
  dimensionsinfo: { scale?: string }[];
}

/** Values by form name, such as "grade__idx_0". */
export type WorkshopAssessmentData = Record<string, string | number>;

interface SubmissionText {
  title: string;
  content: string;
  /** Draft area. */
  attachmentsid?: number;
}

interface SavedSubmission {
  submissionid: number;
  timemodified: UnixSeconds;
}

/** What a teacher says and decides about a submission or an assessment. */
interface Evaluation {
  text: Markup;
  /** "": none in the place of the calculated one. */
  grade: string;
  known?: UnixSeconds;
}

export interface WorkshopFunctions {
  mod_workshop_get_workshops_by_courses: { args: { courseids: number[] }; answer: { workshops: Workshop[] } };
  mod_workshop_get_access: { args: { workshopid: number }; answer: WorkshopAccess };
  mod_workshop_get_phases: { args: { workshopid: number }; answer: { phases: WorkshopPhase[] } };
  mod_workshop_get_user_submission: { args: { workshopid: number }; answer: { submission?: WorkshopSubmission } };
  mod_workshop_get_submission: { args: { submissionid: number }; answer: WorkshopSubmission };
  mod_workshop_add_submission: { args: SubmissionText & { workshopid: number }; answer: SavedSubmission };
  mod_workshop_update_submission: {
    args: SubmissionText & { submissionid: number; known?: UnixSeconds };
    answer: SavedSubmission;
  };
  mod_workshop_delete_submission: { args: { submissionid: number; known?: UnixSeconds }; answer: Done };
  /** Those that the user has to make. */
  mod_workshop_get_reviewer_assessments: {
    args: { workshopid: number };
    answer: { assessments: (WorkshopAssessment & { submission: WorkshopSubmission })[] };
  };
  mod_workshop_get_assessment: { args: { assessmentid: number }; answer: WorkshopAssessment };
  mod_workshop_get_assessment_form: { args: { assessmentid: number }; answer: WorkshopAssessmentForm };
  mod_workshop_save_assessment: {
    args: {
      assessmentid: number;
      data: WorkshopAssessmentData;
      feedbackauthor: string;
      /** Draft area. */
      attachmentsid?: number;
      /** Counts from those who allocate the work. */
      weight?: number;
      known?: UnixSeconds;
    };
    answer: { grade: number; timemodified: UnixSeconds };
  };
  mod_workshop_save_assessment_evaluation: {
    args: Evaluation & { assessmentid: number; weight: number };
    answer: Done & { timemodified: UnixSeconds };
  };
  mod_workshop_save_submission_evaluation: {
    /** `known` is the later one of the submission's `timemodified` and `gradeddate`. The answer has the new one. */
    args: Evaluation & { submissionid: number; published: boolean };
    answer: Done & { timemodified: UnixSeconds };
  };
  /** Both are empty until the workshop is closed. */
  mod_workshop_get_user_grades: {
    args: { workshopid: number };
    answer: { submissionlongstrgrade: string; assessmentlongstrgrade: string };
  };
  /** Empty until the workshop is closed. */
  mod_workshop_get_published_submissions: {
    args: { workshopid: number };
    answer: { submissions: WorkshopSubmission[] };
  };
  mod_workshop_get_grades_report: {
    args: { workshopid: number; groupid: number; page: number; perpage: number };
    answer: { submissions: WorkshopSubmission[]; total: number };
  };
  mod_workshop_log_view: { args: { workshopid: number }; answer: Done };
}
