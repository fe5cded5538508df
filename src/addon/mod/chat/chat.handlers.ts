/*
 * Registers the handler for links to a chat's index. Needs an injection context, as it calls
 * `inject`.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';

export function registerChatHandlers(): void {
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModChat', 'chat'));
}
