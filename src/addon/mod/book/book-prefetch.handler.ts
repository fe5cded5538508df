/*
 * Fits the shared prefetching of course content to books, by giving the base class their names and
 * the book service.
 */
import { inject } from '@angular/core';
import { CoreCourseContentPrefetchBase } from '@core/course/content/content-prefetch-base';
import { AddonModBookProvider } from './book.service';

export class AddonModBookPrefetchHandler extends CoreCourseContentPrefetchBase {
  readonly name = 'AddonModBook';
  readonly modName = 'book';
  readonly component = AddonModBookProvider.COMPONENT;

  protected readonly activities = inject(AddonModBookProvider);
}
