import { inject } from '@angular/core';
import { CoreCourseContentPrefetchBase } from '@core/course/content/content-prefetch-base';
import { AddonModPageProvider } from './page.service';

export class AddonModPagePrefetchHandler extends CoreCourseContentPrefetchBase {
  readonly name = 'AddonModPage';
  readonly modName = 'page';
  readonly component = AddonModPageProvider.COMPONENT;

  protected readonly activities = inject(AddonModPageProvider);
  protected override readonly needsRecord = false;
}
