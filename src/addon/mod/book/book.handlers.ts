import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModBookModuleHandler } from './book-module.handler';
import { AddonModBookPrefetchHandler } from './book-prefetch.handler';

export function registerBookHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModBookModuleHandler());
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModBookPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModBook', 'book'));
}
