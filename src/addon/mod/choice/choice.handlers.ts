import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModChoiceModuleHandler } from './choice-module.handler';
import { AddonModChoicePrefetchHandler } from './choice-prefetch.handler';

export function registerChoiceHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModChoiceModuleHandler());
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModChoicePrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModChoice', 'choice'));
}
