/*
 * Hands the base class the details of the `wiki` module; the component sits behind `import()`, so
 * that function loads its code on demand.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModWikiModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModWiki',
      'wiki',
      () => import('./index/index').then((m) => m.AddonModWikiIndexComponent),
      'mod_wiki_get_wikis_by_courses',
    );
  }

  /** Each tab has its own. */
  displayRefresherInSingleActivity(): boolean {
    return false;
  }
}
