import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModGlossaryEntryLinkHandler } from './glossary-entry-link.handler';
import { AddonModGlossaryPrefetchHandler } from './glossary-prefetch.handler';

export function registerGlossaryHandlers(): void {
  const links = inject(CoreContentLinksDelegate);
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModGlossaryPrefetchHandler());
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModGlossary', 'glossary'));
  links.registerHandler(new AddonModGlossaryEntryLinkHandler());
}
