/*
 * Declares the survey's page, its table of unsent answers and its handlers. All of these but the
 * table definition are imported on demand, which keeps the survey's code out of the first load.
 */
import type { CoreFeature } from '@core/feature';
import { SURVEY_TABLE } from './survey.table';

export const surveyFeature = {
  pages: {
    AddonModSurveyIndexPage: () => import('./index/index.page').then((m) => m.AddonModSurveyIndexPage),
  },
  unsentWork: [
    {
      table: SURVEY_TABLE,
      legacyName: 'qva_mod_survey_answers',
      sync: () => import('./survey-sync.service').then((m) => m.AddonModSurveySyncProvider),
    },
  ],
  handlers: {
    row_survey: () => import('./survey-module.handler').then((m) => m.AddonModSurveyModuleHandler),
    mod_survey: () => import('./survey.handlers').then((m) => m.registerSurveyHandlers),
  },
} satisfies CoreFeature;
