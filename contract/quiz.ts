import type { Activity, Done, UnixSeconds, ZeroOne } from './common';
import type { Question } from './questions';

export interface Quiz extends Activity {
  /** Seconds. */
  timelimit: number;
  grade: number;
  sumgrades: number;
  decimalpoints: number;
  /** Seconds; 0: off. */
  autosaveperiod: number;
  hasquestions: ZeroOne;
  preferredbehaviour: string;
  isSequential: boolean;
  grademethod: 'highest' | 'average' | 'first' | 'last';
  allowoffline: boolean;
}

export interface QuizAccess {
  canattempt: boolean;
  canpreview: boolean;
  canreview: boolean;
  /** Descriptions for the user. */
  accessRules: string[];
  preventMessages: string[];
  rulenames: string[];
  /** Names of the rules that ask something before this attempt. */
  preflightrules: string[];
  questiontypes: string[];
}

export interface QuizAttempt {
  id: number;
  /** From 1. */
  attempt: number;
  state: QuizAttemptState;
  timestart: UnixSeconds;
  timefinish: UnixSeconds;
  sumgrades?: number;
  currentpage: number;
  preview: boolean;
  /** When its time ends. */
  timedue: UnixSeconds;
  /** The last moment to submit it when it is overdue. */
  timelastsubmit: UnixSeconds;
}

export type QuizAttemptState = 'inprogress' | 'overdue' | 'finished' | 'abandoned';

export interface QuizReviewOptions {
  /** 0: nothing, 1: the maximum, 2: marks and maximum. */
  marks: 0 | 1 | 2;
  /** Whether the attempt may be reviewed. */
  attempt: boolean;
  overallfeedback: boolean;
}

export interface QuizBestGrade {
  grade?: number;
  gradeOverridden: boolean;
  gradebookFeedback?: string;
  overallFeedback?: string;
}

/** What the rules asked before the attempt. */
export interface QuizPreflightData {
  quizpassword?: string;
  confirmdatasaved?: 1;
  /** What the rules of the site's own ask. */
  [control: `quizaccess_${string}`]: string;
}

export interface QuizSummaryQuestion {
  slot: number;
  number?: number;
  page: number;
  status: string;
  stateClass: string;
}

/** Values by form name. */
export type QuizAnswers = Record<string, string>;

/** By slot: the sequence check that the next answer to the question needs. */
export type QuizSequences = Record<string, string>;

export interface QuizFunctions {
  mod_quiz_get_quizzes_by_courses: { args: { courseids: number[] }; answer: { quizzes: Quiz[] } };
  /** Without `attemptid` it is about a new attempt. */
  mod_quiz_get_access: { args: { quizid: number; attemptid?: number }; answer: QuizAccess };
  mod_quiz_get_attempts: { args: { quizid: number }; answer: { attempts: QuizAttempt[] } };
  mod_quiz_get_review_options: { args: { quizid: number }; answer: { someoptions: QuizReviewOptions } };
  mod_quiz_get_best_grade: { args: { quizid: number }; answer: QuizBestGrade };
  mod_quiz_get_grade_feedback: { args: { quizid: number; grade: number }; answer: { feedback: string } };
  mod_quiz_start_attempt: {
    args: { quizid: number; preflightData: QuizPreflightData };
    answer: { attempt: QuizAttempt };
  };
  /** `nextPage` -1 is the summary. */
  mod_quiz_get_attempt_page: {
    args: { attemptid: number; page: number; preflightData: QuizPreflightData };
    answer: { attempt: QuizAttempt; questions: Question[]; nextPage: number };
  };
  mod_quiz_get_attempt_summary: {
    args: { attemptid: number; preflightData: QuizPreflightData };
    answer: { questions: QuizSummaryQuestion[] };
  };
  /** Nothing is marked. */
  mod_quiz_save_answers: {
    args: { attemptid: number; answers: QuizAnswers; preflightData: QuizPreflightData };
    answer: { sequences: QuizSequences };
  };
  mod_quiz_submit_answers: {
    args: {
      attemptid: number;
      answers: QuizAnswers;
      finish: boolean;
      timeup: boolean;
      preflightData: QuizPreflightData;
    };
    answer: { state: QuizAttemptState; sequences: QuizSequences };
  };
  /** `page` -1: all. */
  mod_quiz_get_attempt_review: {
    args: { attemptid: number; page: number };
    answer: {
      attempt: QuizAttempt;
      grade?: number;
      additionaldata: { title: string; content: string }[];
      questions: Question[];
    };
  };
  mod_quiz_log_view: { args: { quizid: number }; answer: Done };
  mod_quiz_log_summary_view: { args: { attemptid: number; preflightData: QuizPreflightData }; answer: Done };
  mod_quiz_log_review_view: { args: { attemptid: number }; answer: Done };
}
