/*
 * Ties the imscp module type to its index component, which a dynamic import loads on request, and
 * lets the provider decide whether the type is enabled.
 */
import { inject } from '@angular/core';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModImscpProvider } from './imscp.service';

export class AddonModImscpModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly packages = inject(AddonModImscpProvider);

  constructor() {
    super('AddonModImscp', 'imscp', () => import('./index/index').then((m) => m.AddonModImscpIndexComponent));
  }

  override isEnabled(): boolean {
    return this.packages.isPluginEnabled();
  }
}
