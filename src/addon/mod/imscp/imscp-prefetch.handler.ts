/*
 * Sets up the shared content prefetch for imscp: the names it goes by, the provider it works with,
 * and that such an activity counts as a package.
 */
import { inject } from '@angular/core';
import { CoreCourseContentPrefetchBase } from '@core/course/content/content-prefetch-base';
import { AddonModImscpProvider } from './imscp.service';

export class AddonModImscpPrefetchHandler extends CoreCourseContentPrefetchBase {
  readonly name = 'AddonModImscp';
  readonly modName = 'imscp';
  readonly component = AddonModImscpProvider.COMPONENT;

  protected readonly activities = inject(AddonModImscpProvider);

  /** Its pages link to each other. */
  protected override isPackage(): boolean {
    return true;
  }
}
