import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModAssignProvider } from './assign.service';

export class AddonModAssignModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly assignments = inject(AddonModAssignProvider);

  constructor() {
    super('AddonModAssign', 'assign');
  }

  override isEnabled(): Promise<boolean> {
    return this.assignments.isPluginEnabled();
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModAssignIndexComponent);
  }
}

export function registerAssignModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModAssignModuleHandler());
}
