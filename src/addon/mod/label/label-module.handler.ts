import { signal } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import type { CoreCourseModuleDisplayData, CoreCourseModuleHandler } from '@core/course/module.records';

/** A text between the activities of a course. The row is all that there is of it. */
export class AddonModLabelModuleHandler implements CoreCourseModuleHandler {
  readonly name = 'AddonModLabel';
  readonly modName = 'label';

  isEnabled(): boolean {
    return true;
  }

  getData(module: CoreCourseModuleRecord): CoreCourseModuleDisplayData {
    // Rows show the description too, so it moves. A record that comes back has it in its row.
    const title = module.description || module.handlerData?.title || '';
    module.description = '';
    return { icon: signal(''), title, isMarkup: true, class: 'addon-mod-label-handler' };
  }

  getMainComponent(): undefined {}
}
