import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModChoiceModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModChoice', 'choice');
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModChoiceIndexComponent);
  }
}
