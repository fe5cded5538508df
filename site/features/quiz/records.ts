import type { Quiz, QuizAttemptState, QuizReviewOptions } from '@contract/quiz';
import type { UnixSeconds } from '@contract/common';
import type { QuestionPlan } from './types';
import type { StoredSlot } from './types/question-type';

export type QuizSettings = Omit<
  Quiz,
  'id' | 'coursemodule' | 'course' | 'name' | 'intro' | 'introfiles' | 'sumgrades' | 'hasquestions'
> & {
  /** Empty: none is asked for. */
  password: string;
  /** 0: as many as one likes. */
  maxattempts: number;
  /** How many seconds after its time an attempt can still be handed in. 0: it is handed in when the time is over. */
  grace: number;
  /** A rule of the school's own, which needs a browser. */
  ownrule: string;
  /** Learners say that they wear their goggles. A plug-in asks them in the app. */
  goggles: boolean;
  review: ReviewSettings;
  /** Markup, by the part of the grade from which it holds; the best first. */
  feedback: readonly (readonly [from: number, text: string])[];
};

/** What learners see of a finished attempt. */
export interface ReviewSettings {
  /** Whether they may read it again at all. */
  attempt: boolean;
  /** 0: nothing, 1: what could be reached, 2: what was reached, too. */
  marks: QuizReviewOptions['marks'];
  /** Which answers are right and which are wrong. */
  correctness: boolean;
  /** What is said to the answers. */
  feedback: boolean;
  rightanswer: boolean;
  /** What is said to the grade. */
  overallfeedback: boolean;
}

export interface StoredQuiz {
  /** Of the activity. */
  id: number;
  settings: QuizSettings;
  pages: readonly (readonly QuestionPlan[])[];
}

export interface StoredAttempt {
  id: number;
  /** Of the quiz. */
  instance: number;
  userid: number;
  /** From 1. */
  attempt: number;
  state: QuizAttemptState;
  timestart: UnixSeconds;
  timefinish: UnixSeconds;
  currentpage: number;
  preview: boolean;
  slots: StoredSlot[];
}
