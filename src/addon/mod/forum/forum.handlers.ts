/*
 * Registers the forum's handlers for downloads and for links to a forum or a discussion.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModForumDiscussionLinkHandler } from './forum-discussion-link.handler';
import { AddonModForumPrefetchHandler } from './forum-prefetch.handler';

/**
 * Has to run in an injection context: besides the calls here, the handlers created with `new` call
 * `inject` in their fields.
 */
export function registerForumHandlers(): void {
  const links = inject(CoreContentLinksDelegate);
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModForumPrefetchHandler());
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModForum', 'forum'));
  links.registerHandler(new AddonModForumDiscussionLinkHandler());
}
