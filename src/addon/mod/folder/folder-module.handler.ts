import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';

export class AddonModFolderModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModFolder', 'folder');
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModFolderIndexComponent);
  }
}

export function registerFolderModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModFolderModuleHandler());
}
