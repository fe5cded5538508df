import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { makeContentFileHandler } from '@core/course/content/content-file-handler';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CorePluginFileDelegate } from '@core/services/plugin-file-delegate.service';
import { AddonModPageModuleHandler } from './page-module.handler';
import { AddonModPagePrefetchHandler } from './page-prefetch.handler';

export function registerPageHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModPageModuleHandler());
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModPagePrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModPage', 'page'));
  inject(CorePluginFileDelegate).registerHandler(makeContentFileHandler('AddonModPagePluginFileHandler', 'mod_page'));
}
