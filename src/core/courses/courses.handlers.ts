/*
 * Registers the handlers for links to courses with the links delegate, in a module of its own that
 * the feature loads on demand.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreCoursesCourseLinkHandler } from './links/course-link.handler';
import { CoreCoursesIndexLinkHandler } from './links/index-link.handler';
import { CoreCoursesMyOverviewLinkHandler } from './links/my-overview-link.handler';

/**
 * Has to run in an injection context, even though it is called after a dynamic import.
 */
export function registerCoursesHandlers(): void {
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new CoreCoursesCourseLinkHandler());
  links.registerHandler(new CoreCoursesIndexLinkHandler());
  links.registerHandler(new CoreCoursesMyOverviewLinkHandler());
}
