/*
 * Registers the prefetch and link handlers of choices. Both this function and a field of the
 * prefetch handler call inject, so it must run within an injection context.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModChoicePrefetchHandler } from './choice-prefetch.handler';

export function registerChoiceHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModChoicePrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModChoice', 'choice'));
}
