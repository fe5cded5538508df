/*
 * Registers two handlers for books, one for prefetching and one for links to a book's index.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModBookPrefetchHandler } from './book-prefetch.handler';

/**
 * Has to run in an injection context, since `inject` is called here and by the new prefetch
 * handler.
 */
export function registerBookHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModBookPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModBook', 'book'));
}
