import type { ZeroOne } from '@contract/common';

/** Values by the last part of their form names. */
export type Answers = Readonly<Record<string, string>>;

export type AnswerState = 'none' | 'incomplete' | 'complete';

/** Whether there is an answer, and which part of the points it is worth; no part when a teacher has to read it. */
export interface Marking {
  readonly state: AnswerState;
  readonly part?: number;
}

export interface AnyQuestionPlan {
  text: string;
  /** 1 when missing. */
  mark?: number;
  /** Markup that shows once the question is marked. */
  explanation?: string;
  /** Plain text. Only the behaviour "hint" shows it. */
  hint?: string;
  /** Markup that is said to the first wrong answers that are checked. After each of them the learner may try again. */
  tips?: readonly string[];
}

/** What the learner did with one question of an attempt. */
export interface StoredSlot {
  /** Values by the last part of their form names. */
  answers: Record<string, string>;
  /** Grows with each answer that was taken. */
  sequence: number;
  /** The learner had it marked before the end. */
  isChecked: boolean;
  /** How often, where they may try again. */
  checks?: number;
  /** Points that a teacher gave. */
  given?: number;
}

/** One question of an attempt, as it is drawn. */
export interface Drawing<Plan> {
  readonly plan: Plan;
  readonly slot: StoredSlot;
  readonly readOnly: boolean;
  /** Right and wrong may be seen. */
  readonly isMarked: boolean;
  /** What is said to an answer may be seen. */
  readonly isExplained: boolean;
  /** The form name of a part of the answer. */
  nameOf(part: string): string;
}

/** How the site asks questions of one type, and how it marks the answers. */
export interface QuestionType<Plan> {
  /** What the question tells beside what all of them do. */
  draw?(drawing: Drawing<Plan>): object;
  mark(plan: Plan, answers: Answers): Marking;
  /** Markup of the right answer, if there is only one. */
  describeRight?(plan: Plan): string;
}

/** The marking of an answer that consists of several parts. */
export function markParts(given: readonly string[], isRight: (value: string, index: number) => boolean): Marking {
  const filled = given.filter((value) => value.trim()).length;
  return {
    state: filled === given.length ? 'complete' : filled ? 'incomplete' : 'none',
    part: given.filter(isRight).length / given.length,
  };
}

export function toNumber(value: boolean): ZeroOne {
  return value ? 1 : 0;
}
