/*
 * Describes the database activity to the course code, and loads its index component when the
 * import function is called.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModDataModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModData',
      'data',
      () => import('./index/index').then((m) => m.AddonModDataIndexComponent),
      'mod_data_get_databases_by_courses',
    );
  }
}
