/*
 * Fits the common prefetching of course content to folders by naming the module type, the
 * component and the provider that reads the activities.
 */
import { inject } from '@angular/core';
import { CoreCourseContentPrefetchBase } from '@core/course/content/content-prefetch-base';
import { AddonModFolderProvider } from './folder.service';

export class AddonModFolderPrefetchHandler extends CoreCourseContentPrefetchBase {
  readonly name = 'AddonModFolder';
  readonly modName = 'folder';
  readonly component = AddonModFolderProvider.COMPONENT;

  protected readonly activities = inject(AddonModFolderProvider);
}
