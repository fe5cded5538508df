/*
 * Creates the handlers for badges and registers them with their delegates. The handlers call
 * `inject` in their fields, so both functions have to run, up to their end, within an injection
 * context; `new` would throw outside of one.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { AddonBadgesBadgeLinkHandler } from './badge-link.handler';
import { AddonBadgesMyBadgesLinkHandler } from './my-badges-link.handler';
import { AddonBadgesUserHandler } from './user.handler';

export function registerBadgesProfileHandlers(): void {
  inject(CoreUserDelegate).registerHandler(new AddonBadgesUserHandler());
}

export function registerBadgesLinkHandlers(): void {
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new AddonBadgesMyBadgesLinkHandler());
  links.registerHandler(new AddonBadgesBadgeLinkHandler());
}
