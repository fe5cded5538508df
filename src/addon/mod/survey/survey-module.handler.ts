import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModSurveyModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModSurvey', 'survey', () => import('./index/index').then((m) => m.AddonModSurveyIndexComponent));
  }
}
