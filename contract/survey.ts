import type { Activity, Done } from './common';

export interface Survey extends Activity {
  surveydone: boolean;
}

export interface SurveyQuestion {
  id: number;
  /** Id of the question that it belongs to; 0 for none. */
  parent: number;
  type: number;
  text: string;
  intro: string;
  /** A list joined by ",". A question without a parent whose list is not empty heads a category. */
  multi: string;
  /** Joined by ",". */
  options: string;
  required: boolean;
}

export interface SurveyAnswer {
  /** Such as "q5" or "qP5". */
  name: string;
  value: string;
}

export interface SurveyFunctions {
  mod_survey_get_surveys_by_courses: { args: { courseids: number[] }; answer: { surveys: Survey[] } };
  mod_survey_get_questions: { args: { surveyid: number }; answer: { questions: SurveyQuestion[] } };
  mod_survey_submit_answers: { args: { surveyid: number; answers: SurveyAnswer[] }; answer: Done };
  mod_survey_log_view: { args: { surveyid: number }; answer: Done };
}
