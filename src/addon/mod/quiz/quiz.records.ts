import type { Quiz, QuizAttempt, QuizAttemptState, QuizPreflightData, QuizSummaryQuestion } from '@contract/quiz';
import type { QuizAnswers, QuizQuestionRecord } from '@core/question/question.records';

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

/** What is done with an attempt besides answering it. */
export interface QuizWishes {
  readonly finish?: boolean;
  /** The time has run out. */
  readonly timeup?: boolean;
  /** The buttons of questions that were pressed, by their form names. */
  readonly buttons?: QuizAnswers;
}

/**
 * An attempt at which the user works on this device. Its row waits while the site lacks something of it, and else only
 * knows where the learner is. The answers lie with `CoreQuestionProvider`.
 */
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
  /** In a draft: what the user has answered since the page came. */
  readonly typed?: QuizTyped;
}

export interface QuizTyped {
  readonly questions: readonly QuizQuestionRecord[];
  readonly answers: QuizAnswers;
}

/** Answers to one question that the site did not take. */
export interface QuizRefusedAnswer {
  readonly attemptid: number;
  readonly slot: number;
  /** The sequence check of the question into which they were typed. */
  readonly shown: string;
  readonly quizid: number;
  readonly courseid: number;
  /** Of the quiz. */
  readonly name: string;
  readonly preflight: string;
  readonly answers: QuizAnswers;
  /** The sequence check under which they go. */
  readonly checkname: string;
  readonly checkvalue: string;
  /** HTML. */
  readonly words: string;
}

export const ATTEMPT_STATES: { readonly [State in QuizAttemptState]: string } = {
  inprogress: 'addon.mod_quiz.stateinprogress',
  overdue: 'addon.mod_quiz.stateoverdue',
  finished: 'addon.mod_quiz.statefinished',
  abandoned: 'addon.mod_quiz.stateabandoned',
};
