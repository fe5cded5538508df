import type { Assignment, AssignmentFeedback, AssignmentSubmission } from '@contract/assignment';
import type { Activity, UnixSeconds } from '@contract/common';
import type { Visitor } from '../../course-access';
import type { Module } from '../../records/courses';

type Settings = Omit<Assignment, keyof Activity | 'cmid' | 'introattachments'>;

export interface StoredAssignment {
  /** Of the activity. */
  instance: number;
  settings: Settings;
  /** What a submission consists of: type and name of each plug-in. */
  parts: readonly (readonly [type: string, name: string])[];
  /** What a feedback has besides a comment and files. */
  feedbackparts: StoredAssignment['parts'];
  /** A team has handed in when each of its members has. */
  everymembersubmits: boolean;
  /** Learners see a grade when it is released, which teachers do in a browser. */
  markingworkflow: boolean;
}

export interface StoredSubmission {
  id: number;
  /** Of the assignment. */
  instance: number;
  /** 0 for that of a team. */
  userid: number;
  /** 0 for that of one learner, and for the team of those who are in no group. */
  groupid: number;
  attemptnumber: number;
  status: AssignmentSubmission['status'];
  timemodified: UnixSeconds;
  /** What was written, by the type of the plug-in. Files lie in the area of the submission. */
  texts: Readonly<Record<string, string>>;
  /** Ids of the members who have handed it in. */
  submitters: number[];
}

export interface StoredGrade {
  id: number;
  instance: number;
  userid: number;
  attemptnumber: number;
  grader: number;
  /** Missing: there is only feedback. */
  grade?: number;
  /** Values by item number. */
  outcomes?: Readonly<Record<number, number>>;
  /** Markup: how an advanced method came to the grade. */
  details?: string;
  /** Missing: the assignment has no workflow. */
  workflowstate?: AssignmentFeedback['workflowstate'];
  /** Markup. */
  comment: string;
  /** What other plug-ins keep, by their types. */
  texts?: Readonly<Record<string, string>>;
  gradeddate: UnixSeconds;
}

/** What holds for one learner alone. */
export interface StoredException {
  id: number;
  instance: number;
  userid: number;
  extensionduedate: UnixSeconds;
  locked: boolean;
}

export interface AssignmentRecords {
  assignments: StoredAssignment[];
  assignmentSubmissions: StoredSubmission[];
  assignmentGrades: StoredGrade[];
  assignmentExceptions: StoredException[];
}

/** An assignment as one user meets it. */
export interface OpenAssignment extends Omit<StoredAssignment, 'settings'>, Settings {
  readonly visitor: Visitor;
  readonly module: Module;
}

/** Areas of the files, with the component that keeps them. */
export const SUBMITTED = { component: 'assignsubmission_file', area: 'submission_files' };
export const RETURNED = { component: 'assignfeedback_file', area: 'feedback_files' };
/** The learner's own work, on which the teacher has drawn and written. */
export const ANNOTATED = { component: 'assignfeedback_editpdf', area: 'download' };
export const ATTACHED = { component: 'mod_assign', area: 'introattachment' };
/** A plug-in that only some sites have. */
export const RECORDED = { component: 'assignsubmission_soundrecording', area: 'submission_files' };
