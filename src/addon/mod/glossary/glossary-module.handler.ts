/*
 * Gives the base class the glossary's names, its web service function and a component imported
 * only on demand, and declines the refresher for single activities.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModGlossaryModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModGlossary',
      'glossary',
      () => import('./index/index').then((m) => m.AddonModGlossaryIndexComponent),
      'mod_glossary_get_glossaries_by_courses',
    );
  }

  /** The list has its own. */
  displayRefresherInSingleActivity(): boolean {
    return false;
  }
}
