import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModForumModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModForum', 'forum');
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModForumIndexComponent);
  }
}
