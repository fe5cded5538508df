import type { AssignmentGradeInfo } from '@contract/assignment';
import type { AssignOfflineGradeRecord } from '../assign.records';

/** The fields of the form in which a grade is given. */
export interface AssignGradeValues {
  /** As it was typed, or the value of a scale. Empty: no grade. */
  readonly grade: string;
  /** The chosen values by item number. 0: none. */
  readonly outcomes: Readonly<Record<number, number>>;
  readonly applyToAll: boolean;
  readonly addAttempt: boolean;
}

/** What a teacher needs to grade a submission. */
export interface AssignGrading {
  /** The grade as it was saved last, on the site or on this device. */
  readonly saved: AssignOfflineGradeRecord;
  /** False where the site has a grading form of its own, and until the user has chosen one of two versions. */
  readonly canSaveGrades: boolean;
  /** What members of the team were given, as HTML, where a refused grade for all of them would replace that. */
  readonly teamGrades?: string;
  readonly allowAddAttempt: boolean;
  /** Where a browser shows the site's own grading form; empty when it has none. */
  readonly gradeUrl: string;
  /** Whether the grade is only on this device. */
  readonly isWaiting: boolean;
  /** The site did not take it, since the learner has gone on. */
  readonly isOutdated: boolean;
}

/** How well something was reached that a submission is also judged by. */
export interface AssignOutcome extends Readonly<AssignmentGradeInfo['outcomes'][number]> {
  /** The label of the choice. */
  readonly selected: string;
}
