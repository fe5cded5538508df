import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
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
