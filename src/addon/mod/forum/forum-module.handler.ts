import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModForumModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModForum', 'forum', () => import('./index/index').then((m) => m.AddonModForumIndexComponent));
  }

  /** The list has its own. */
  displayRefresherInSingleActivity(): boolean {
    return false;
  }
}
