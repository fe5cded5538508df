import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { makeContentFileHandler } from '@core/course/content/content-file-handler';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CorePluginFileDelegate } from '@core/services/plugin-file-delegate.service';
import { AddonModPagePrefetchHandler } from './page-prefetch.handler';

export function registerPageHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModPagePrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModPage', 'page'));
  inject(CorePluginFileDelegate).registerHandler(makeContentFileHandler('AddonModPagePluginFileHandler', 'mod_page'));
}
