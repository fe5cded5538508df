import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModQuizModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModQuiz', 'quiz');
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModQuizIndexComponent);
  }
}
