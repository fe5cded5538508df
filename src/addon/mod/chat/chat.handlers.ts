import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { AddonModChatModuleHandler } from './chat-module.handler';

export function registerChatHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModChatModuleHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModChat', 'chat'));
}
