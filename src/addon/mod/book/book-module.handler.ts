/*
 * Ties books into the course page: the index component loads on demand, and the book service
 * decides whether the handler is enabled.
 */
import { inject } from '@angular/core';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import { AddonModBookProvider } from './book.service';

export class AddonModBookModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly books = inject(AddonModBookProvider);

  constructor() {
    super('AddonModBook', 'book', () => import('./index/index').then((m) => m.AddonModBookIndexComponent));
  }

  override isEnabled(): boolean {
    return this.books.isPluginEnabled();
  }
}
