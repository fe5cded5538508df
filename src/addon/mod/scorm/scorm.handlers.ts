import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleGradeLinkHandlerBase } from '@core/course/links/module-grade-link-handler';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModScormPrefetchHandler } from './scorm-prefetch.handler';

export function registerScormHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModScormPrefetchHandler());
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModScorm', 'scorm'));
  links.registerHandler(new CoreModuleGradeLinkHandlerBase('AddonModScorm', 'scorm'));
}
