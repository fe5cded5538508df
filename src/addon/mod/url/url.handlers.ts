import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { AddonModUrlModuleHandler } from './url-module.handler';

export function registerUrlHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModUrlModuleHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModUrl', 'url'));
}
