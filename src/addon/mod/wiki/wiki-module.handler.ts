import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModWikiModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModWiki', 'wiki', () => import('./index/index').then((m) => m.AddonModWikiIndexComponent));
  }

  /** Each tab has its own. */
  displayRefresherInSingleActivity(): boolean {
    return false;
  }
}
