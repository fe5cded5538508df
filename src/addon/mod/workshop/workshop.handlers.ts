import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModWorkshopPrefetchHandler } from './workshop-prefetch.handler';

export function registerWorkshopHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModWorkshopPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModWorkshop', 'workshop'));
}
