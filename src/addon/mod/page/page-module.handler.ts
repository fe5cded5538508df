import { inject } from '@angular/core';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModPageProvider } from './page.service';

export class AddonModPageModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly pages = inject(AddonModPageProvider);

  constructor() {
    super('AddonModPage', 'page', () => import('./index/index').then((m) => m.AddonModPageIndexComponent));
  }

  override isEnabled(): boolean {
    return this.pages.isPluginEnabled();
  }
}
