import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModSurveyModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModSurvey', 'survey');
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModSurveyIndexComponent);
  }
}

export function registerSurveyModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModSurveyModuleHandler());
}
