import { inject } from '@angular/core';
import { CoreCourseContentPrefetchBase } from '@core/course/content/content-prefetch-base';
import { AddonModResourceProvider } from './resource.service';

export class AddonModResourcePrefetchHandler extends CoreCourseContentPrefetchBase {
  readonly name = 'AddonModResource';
  readonly modName = 'resource';
  readonly component = AddonModResourceProvider.COMPONENT;

  protected readonly activities = inject(AddonModResourceProvider);
  protected override readonly needsRecord = false;

  /** The main file may be a page that shows the others. */
  protected override isPackage(): boolean {
    return true;
  }
}
