/*
 * Registers what imscp adds to three delegates: prefetching, links to its index and the files of
 * its plugin. The function has to run in an injection context, because it calls inject itself and
 * the prefetch handler injects its provider while it is constructed.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { makeContentFileHandler } from '@core/course/content/content-file-handler';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CorePluginFileDelegate } from '@core/services/plugin-file-delegate.service';
import { AddonModImscpPrefetchHandler } from './imscp-prefetch.handler';

export function registerImscpHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModImscpPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModImscp', 'imscp'));
  inject(CorePluginFileDelegate).registerHandler(makeContentFileHandler('AddonModImscpPluginFileHandler', 'mod_imscp'));
}
