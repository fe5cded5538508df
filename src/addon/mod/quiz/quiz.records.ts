import type { Quiz, QuizAttempt, QuizAttemptState, QuizPreflightData, QuizSummaryQuestion } from '@contract/quiz';

export type { QuizPreflightData };

/** The quiz with what the screens show of it. */
export interface QuizRecord extends Quiz {
  /** Empty when it does not matter, since there is nothing to grade. */
  readonly gradeMethodReadable: string;
  readonly gradeFormatted: string;
  readonly sumGradesFormatted: string;
  readonly readableTimeLimit: string;
  /** When work on this device was last sent. */
  readonly syncTimeReadable: string;
  readonly showAttemptColumn: boolean;
  readonly showMarkColumn: boolean;
  readonly showGradeColumn: boolean;
  readonly showFeedbackColumn: boolean;
  /** The user may read finished attempts again. */
  readonly showReviewColumn: boolean;
}

/** An attempt with what the screens show of it. */
export interface QuizAttemptRecord extends QuizAttempt {
  /** The user has handed it in on this device, and the site does not have it yet. */
  readonly finishedOffline: boolean;
}

/** A row of the table of attempts. */
export interface QuizAttemptRow extends QuizAttemptRecord {
  readonly readableState: readonly string[];
  /** Empty when it is not to be shown. */
  readonly readableMark: string;
  readonly readableGrade: string;
  /** It is the one that counts. */
  readonly highlightGrade: boolean;
}

/** One attempt with all that its own page shows. */
export interface QuizAttemptDetails extends QuizAttemptRow {
  readonly finished: boolean;
  /** Markup; empty when there is none for the grade, or it is not to be shown. */
  readonly feedback: string;
}

export type QuizNavigationEntry = QuizSummaryQuestion;

/** An attempt that goes on, or was finished, on this device, until the site has it. */
export interface QuizOfflineAttemptRecord {
  readonly id: number;
  /** From 1. */
  readonly attempt: number;
  readonly quizid: number;
  readonly courseid: number;
  readonly userid: number;
  /** Of the quiz. */
  readonly name: string;
  readonly currentpage: number;
  readonly finished: boolean;
  /** The time ran out. */
  readonly timeup: boolean;
  /** What the rules asked, encrypted: there may be a password in it. */
  readonly preflight: string;
  /** Milliseconds since 1970. */
  readonly timecreated: number;
  readonly timemodified: number;
}

export const ATTEMPT_STATES: { readonly [State in QuizAttemptState]: string } = {
  inprogress: 'addon.mod_quiz.stateinprogress',
  overdue: 'addon.mod_quiz.stateoverdue',
  finished: 'addon.mod_quiz.statefinished',
  abandoned: 'addon.mod_quiz.stateabandoned',
};
