import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModForumModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModForum', 'forum');
  }

  /** The list has its own. */
  displayRefresherInSingleActivity(): boolean {
    return false;
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModForumIndexComponent);
  }
}

export function registerForumModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModForumModuleHandler());
}
