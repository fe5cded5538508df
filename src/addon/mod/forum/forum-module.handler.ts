/*
 * Describes forums to the course code and names a dynamic import for the index component, so that
 * it loads on demand.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModForumModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModForum',
      'forum',
      () => import('./index/index').then((m) => m.AddonModForumIndexComponent),
      'mod_forum_get_forums_by_courses',
    );
  }

  /** The list has its own. */
  displayRefresherInSingleActivity(): boolean {
    return false;
  }
}
