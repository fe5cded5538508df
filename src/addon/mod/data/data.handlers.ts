/*
 * Creates the link and download handlers of the database activity and hands them to the two
 * delegates that choose among handlers.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModDataApproveLinkHandler, AddonModDataDeleteLinkHandler } from './data-change-link.handlers';
import { AddonModDataPrefetchHandler } from './data-prefetch.handler';
import { AddonModDataEditLinkHandler, AddonModDataShowLinkHandler } from './data-page-link.handlers';

/**
 * `inject` works only in an injection context, so this has to be called synchronously inside one;
 * after an `await` of the caller both lookups would throw. The handlers themselves are plain
 * objects made here with `new`.
 */
export function registerDataHandlers(): void {
  const links = inject(CoreContentLinksDelegate);
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModDataPrefetchHandler());
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModData', 'data'));
  links.registerHandler(new AddonModDataApproveLinkHandler());
  links.registerHandler(new AddonModDataDeleteLinkHandler());
  links.registerHandler(new AddonModDataShowLinkHandler());
  links.registerHandler(new AddonModDataEditLinkHandler());
}
