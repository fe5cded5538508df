/*
 * Ties the module type `folder` to its index component, whose code is imported on demand.
 */
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModFolderModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModFolder', 'folder', () => import('./index/index').then((m) => m.AddonModFolderIndexComponent));
  }
}
