import type { AssignmentGradeInfo } from '@contract/assignment';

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
  /** As they were saved last, on the site or on this device. */
  readonly values: AssignGradeValues;
  /** False where the site has a grading form of its own. */
  readonly canSaveGrades: boolean;
  readonly allowAddAttempt: boolean;
  /** Where a browser shows the grading form of the site. */
  readonly gradeUrl: string;
  /** Whether the grade is only on this device. */
  readonly isWaiting: boolean;
}

/** How well something was reached that a submission is also judged by. */
export interface AssignOutcome extends Readonly<AssignmentGradeInfo['outcomes'][number]> {
  /** The label of the choice. */
  readonly selected: string;
}
