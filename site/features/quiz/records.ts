import type { Quiz, QuizAttemptState } from '@contract/quiz';
import type { UnixSeconds } from '@contract/common';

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
  /** What learners see of a finished attempt. */
  showsmarks: boolean;
  /** Markup, by the part of the grade from which it holds; the best first. */
  feedback: readonly (readonly [from: number, text: string])[];
};

interface AnyQuestionPlan {
  text: string;
  /** 1 when missing. */
  mark?: number;
  /** Markup that shows once the question is marked. */
  explanation?: string;
}

export interface MultichoicePlan extends AnyQuestionPlan {
  type: 'multichoice';
  prompt?: string;
  multi?: boolean;
  /** Side by side. */
  isRow?: boolean;
  options: readonly { text: string; isRight?: boolean; feedback?: string }[];
}

export interface ShortAnswerPlan extends AnyQuestionPlan {
  type: 'shortanswer';
  /** In small letters. */
  right: readonly string[];
}

export interface CalculatedPlan extends AnyQuestionPlan {
  type: 'calculated';
  right: number;
  tolerance?: number;
  /** The first one is right. */
  units?: readonly string[];
  unitsAs?: 'options' | 'select';
}

export interface MatchPlan extends AnyQuestionPlan {
  type: 'match';
  pairs: readonly (readonly [text: string, right: string])[];
}

export interface EssayPlan extends AnyQuestionPlan {
  type: 'essay';
  format: 'plain' | 'monospaced' | 'html';
}

export interface DescriptionPlan extends AnyQuestionPlan {
  type: 'description';
}

/** A type that the school has built itself. */
export interface SketchPlan extends AnyQuestionPlan {
  type: 'sketch';
}

export type QuestionPlan =
  | MultichoicePlan
  | ShortAnswerPlan
  | CalculatedPlan
  | MatchPlan
  | EssayPlan
  | DescriptionPlan
  | SketchPlan;

export interface StoredQuiz {
  /** Of the activity. */
  id: number;
  settings: QuizSettings;
  pages: readonly (readonly QuestionPlan[])[];
}

/** What the learner did with one question of an attempt. */
export interface StoredSlot {
  /** Values by the last part of their form names. */
  answers: Record<string, string>;
  /** Grows with each answer that was taken. */
  sequence: number;
  /** The learner had it marked before the end. */
  isChecked: boolean;
  /** Points that a teacher gave. */
  given?: number;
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
