import type { Survey, SurveyAnswer, SurveyQuestion } from '@contract/survey';

export type AddonModSurveyRecord = Survey;

/** An entry of the survey's screen. */
export interface AddonModSurveyQuestion extends Omit<SurveyQuestion, 'multi' | 'options'> {
  /** The statements of a category; empty for everything else. */
  readonly multi: readonly string[];
  readonly options: readonly string[];
  /** Key of its answer, such as "q5". The heading of a category has none. */
  readonly name?: string;
  readonly num?: number;
}

export interface AddonModSurveyOfflineAnswers {
  readonly surveyid: number;
  readonly userid: number;
  readonly courseid: number;
  /** Of the survey. */
  readonly name: string;
  readonly answers: SurveyAnswer[];
  /** Those that were typed, as HTML. Earlier versions did not keep them by themselves. */
  readonly text?: string | null;
}
