import { inject } from '@angular/core';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModAssignProvider } from './assign.service';

export class AddonModAssignModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly assignments = inject(AddonModAssignProvider);

  constructor() {
    super('AddonModAssign', 'assign', () => import('./index/index').then((m) => m.AddonModAssignIndexComponent));
  }

  override isEnabled(): Promise<boolean> {
    return this.assignments.isPluginEnabled();
  }
}
