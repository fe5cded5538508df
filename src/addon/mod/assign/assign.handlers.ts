import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModAssignModuleHandler } from './assign-module.handler';
import { AddonModAssignPrefetchHandler } from './assign-prefetch.handler';

export function registerAssignHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModAssignModuleHandler());
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModAssignPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModAssign', 'assign'));
}
