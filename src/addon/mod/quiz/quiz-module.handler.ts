import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModQuizModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModQuiz', 'quiz');
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModQuizIndexComponent);
  }
}

export function registerQuizModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModQuizModuleHandler());
}
