/*
 * Registers external tools with the app, once for their course row and once for links to their
 * index. Has to run in an injection context, because both this function and the fields of the row
 * handler call `inject`.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { AddonModLtiModuleHandler } from './lti-module.handler';

export function registerLtiHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModLtiModuleHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModLti', 'lti'));
}
