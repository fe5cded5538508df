import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModBookProvider } from './book.service';

export class AddonModBookModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly books = inject(AddonModBookProvider);

  constructor() {
    super('AddonModBook', 'book');
  }

  override isEnabled(): boolean {
    return this.books.isPluginEnabled();
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModBookIndexComponent);
  }
}

export function registerBookModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModBookModuleHandler());
}
