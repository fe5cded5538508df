/*
 * Registers the download and index link handlers of assignments. It must run in an injection
 * context, for its own `inject` calls and for those in the fields of the prefetch handler created
 * here.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModAssignPrefetchHandler } from './assign-prefetch.handler';

export function registerAssignHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModAssignPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModAssign', 'assign'));
}
