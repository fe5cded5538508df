import type { Module } from '../../../records/courses';
import type { StoredWorkshop, StoredWorkshopAssessment, StoredWorkshopCriterion } from '../records';

type Files = Readonly<Record<string, string>>;

export interface WorkPlan {
  by: number;
  daysAgo: number;
  title: string;
  text: string;
  files?: Files;
  published?: boolean;
  gradeover?: number;
  feedback?: { by: number; text: string };
}

/** Words, or the points, which may be the place among the answers, with words. */
export type AnswerPlan = string | readonly [value: number, comment?: string];

export interface AssessmentPlan extends Partial<
  Pick<
    StoredWorkshopAssessment,
    'weight' | 'feedbackauthor' | 'feedbackreviewer' | 'gradinggradeover' | 'gradinggradeoverby'
  >
> {
  /** The author. */
  of: number;
  by: number;
  daysAgo?: number;
  /** To each criterion. */
  answers?: readonly AnswerPlan[];
  /** What came of a form that is not known here. */
  grade?: number;
  files?: Files;
}

export interface WorkshopPlan extends Partial<StoredWorkshop['settings']> {
  section: string;
  name: string;
  about: string;
  phase: number;
  groupmode?: Module['groupmode'];
  criteria?: readonly (Pick<StoredWorkshopCriterion, 'description'> & Partial<StoredWorkshopCriterion>)[];
  work?: readonly WorkPlan[];
  assessed?: readonly AssessmentPlan[];
}

export function write(by: number, daysAgo: number, title: string, text: string): WorkPlan {
  return { by, daysAgo, title, text: `<p>${text}</p>` };
}
