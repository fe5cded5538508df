import type { QuizSettings } from './records';
import type { QuestionPlan } from './types';

export interface QuizPlan extends Partial<QuizSettings> {
  name: string;
  /** Missing: the activity is among the plans of its course. */
  section?: string;
  about?: string;
  pages: readonly (readonly QuestionPlan[])[];
  /** Finished attempts, the oldest first: the parts of the answers by slot. */
  taken?: readonly (readonly [userid: number, answers: GivenAnswers])[];
  /** An attempt that was never handed in. */
  begun?: readonly [userid: number, secondsAgo: number, answers: GivenAnswers];
}

/** The parts of the answers by slot. */
export type GivenAnswers = Readonly<Record<number, Record<string, string>>>;
