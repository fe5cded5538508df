import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModImscpProvider } from './imscp.service';

export class AddonModImscpModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly packages = inject(AddonModImscpProvider);

  constructor() {
    super('AddonModImscp', 'imscp');
  }

  override isEnabled(): boolean {
    return this.packages.isPluginEnabled();
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModImscpIndexComponent);
  }
}

export function registerImscpModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModImscpModuleHandler());
}
