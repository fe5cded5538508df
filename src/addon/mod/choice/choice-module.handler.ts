import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModChoiceModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModChoice', 'choice');
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModChoiceIndexComponent);
  }
}

export function registerChoiceModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModChoiceModuleHandler());
}
