/*
 * Sets up the shared module handler for scorm activities; the index component is imported only
 * when asked for.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModScormModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModScorm',
      'scorm',
      () => import('./index/index').then((m) => m.AddonModScormIndexComponent),
      'mod_scorm_get_scorms_by_courses',
    );
  }
}
