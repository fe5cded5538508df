/*
 * Ties the `assign` module type to its index component, which is loaded through a dynamic import
 * when asked for.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModAssignModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModAssign',
      'assign',
      () => import('./index/index').then((m) => m.AddonModAssignIndexComponent),
      'mod_assign_get_assignments_by_courses',
    );
  }
}
