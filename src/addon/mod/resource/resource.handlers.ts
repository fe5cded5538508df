import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { makeContentFileHandler } from '@core/course/content/content-file-handler';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CorePluginFileDelegate } from '@core/services/plugin-file-delegate.service';
import { AddonModResourcePrefetchHandler } from './resource-prefetch.handler';

export function registerResourceHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModResourcePrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModResource', 'resource'));
  inject(CorePluginFileDelegate).registerHandler(
    makeContentFileHandler('AddonModResourcePluginFileHandler', 'mod_resource'),
  );
}
