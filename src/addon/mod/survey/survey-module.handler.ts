/*
 * Gives the base class the survey's names, its index component, loaded on demand, and the function
 * that lists surveys.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModSurveyModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModSurvey',
      'survey',
      () => import('./index/index').then((m) => m.AddonModSurveyIndexComponent),
      'mod_survey_get_surveys_by_courses',
    );
  }
}
