import type { Activity, UnixSeconds } from '@contract/common';
import type { Workshop } from '@contract/workshop';
import type { Visitor } from '../../course-access';
import type { Module } from '../../records/courses';

type Settings = Omit<Workshop, keyof Activity | 'cmid'>;

export interface StoredWorkshop {
  /** Of the activity. */
  instance: number;
  settings: Settings;
}

export interface StoredWorkshopSubmission {
  id: number;
  /** Of the workshop. */
  instance: number;
  userid: number;
  title: string;
  /** Markup. */
  text: string;
  timemodified: UnixSeconds;
  /** When a teacher last evaluated it. */
  gradeddate?: UnixSeconds;
  published: boolean;
  /** What the teacher gives in the place of what the assessments come to. */
  gradeover?: number;
  /** Who has given that or the feedback; 0 for nobody. */
  gradeoverby: number;
  /** Markup. */
  feedbackauthor: string;
}

/** What one learner says of the work of another. It is there from the moment when it is wished for. */
export interface StoredWorkshopAssessment {
  id: number;
  submissionid: number;
  reviewerid: number;
  weight: number;
  /** Missing: not assessed yet. */
  grade?: number;
  /** How well it was assessed. */
  gradinggrade?: number;
  gradinggradeover?: number;
  gradinggradeoverby: number;
  /** Markup. */
  feedbackauthor: string;
  /** Markup. */
  feedbackreviewer: string;
  timemodified: UnixSeconds;
  /** When the reviewer wrote it, whatever a teacher has said of it since; 0: not yet. */
  assessed: UnixSeconds;
}

/** What reviewers look at. */
export interface StoredWorkshopCriterion {
  id: number;
  /** Of the workshop. */
  instance: number;
  /** Markup. */
  description: string;
  /** How much it counts. */
  weight: number;
  /** The most that can be given. */
  points?: number;
  /** What can be said instead, the worst first. Without both, reviewers use their own words. */
  answers: readonly string[];
}

export interface StoredWorkshopAnswer {
  id: number;
  assessmentid: number;
  criterionid: number;
  /** The points, or the place among the answers; missing where words are enough. */
  value?: number;
  comment: string;
}

export interface WorkshopRecords {
  workshops: StoredWorkshop[];
  workshopCriteria: StoredWorkshopCriterion[];
  workshopSubmissions: StoredWorkshopSubmission[];
  workshopAssessments: StoredWorkshopAssessment[];
  workshopAnswers: StoredWorkshopAnswer[];
}

/** A workshop as one user meets it. */
export interface OpenWorkshop extends Settings {
  readonly instance: number;
  readonly visitor: Visitor;
  readonly module: Module;
}

export const [SETUP, SUBMISSION, ASSESSMENT, EVALUATION, CLOSED] = [10, 20, 30, 40, 50];

/** Where the files of submissions lie, and those that reviewers add to what they say. */
export const ATTACHED = { component: 'mod_workshop', area: 'submission_attachment' };
export const RETURNED = { component: 'mod_workshop', area: 'overallfeedback_attachment' };

/** By its author, or by a teacher who evaluated it. */
export function lastChangeOf({ timemodified, gradeddate = 0 }: StoredWorkshopSubmission): UnixSeconds {
  return Math.max(timemodified, gradeddate);
}

export function nextId(list: readonly { readonly id: number }[]): number {
  return Math.max(0, ...list.map(({ id }) => id)) + 1;
}
