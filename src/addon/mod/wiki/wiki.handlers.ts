/*
 * Hands the wiki's download handler and its four link handlers to the delegates that look for them
 * by name or address.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModWikiCreateLinkHandler, AddonModWikiEditLinkHandler } from './wiki-form-link.handlers';
import { AddonModWikiPageLinkHandler } from './wiki-page-link.handler';
import { AddonModWikiPrefetchHandler } from './wiki-prefetch.handler';

/**
 * Must run where `inject` is allowed: it is called here and again while the download handler is
 * constructed, since its fields are filled by `inject`. Plain `new` works only for that reason.
 */
export function registerWikiHandlers(): void {
  const links = inject(CoreContentLinksDelegate);
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModWikiPrefetchHandler());
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModWiki', 'wiki'));
  links.registerHandler(new AddonModWikiPageLinkHandler());
  links.registerHandler(new AddonModWikiCreateLinkHandler());
  links.registerHandler(new AddonModWikiEditLinkHandler());
}
