import { inject } from '@angular/core';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModDataProvider } from './data.service';

export class AddonModDataModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly dataProvider = inject(AddonModDataProvider);

  constructor() {
    super('AddonModData', 'data', () => import('./index/index').then((m) => m.AddonModDataIndexComponent));
  }

  override isEnabled(): Promise<boolean> {
    return this.dataProvider.isPluginEnabled();
  }
}
