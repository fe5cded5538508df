/*
 * Hands the folder activity's handlers to three delegates: for prefetching, for links to its index
 * page and for files in its contents.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { makeContentFileHandler } from '@core/course/content/content-file-handler';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CorePluginFileDelegate } from '@core/services/plugin-file-delegate.service';
import { AddonModFolderPrefetchHandler } from './folder-prefetch.handler';

/**
 * Must run in an injection context, since it calls `inject` itself, and so does the prefetch
 * handler in its fields as it is created.
 */
export function registerFolderHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModFolderPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModFolder', 'folder'));
  inject(CorePluginFileDelegate).registerHandler(
    makeContentFileHandler('AddonModFolderPluginFileHandler', 'mod_folder'),
  );
}
