import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModPageProvider } from './page.service';

export class AddonModPageModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly pages = inject(AddonModPageProvider);

  constructor() {
    super('AddonModPage', 'page');
  }

  override isEnabled(): boolean {
    return this.pages.isPluginEnabled();
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModPageIndexComponent);
  }
}

export function registerPageModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModPageModuleHandler());
}
