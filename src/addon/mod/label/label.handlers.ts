/*
 * Registers the module handler of labels and a handler for links to their index. The function
 * calls inject, so it has to run in an injection context.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { AddonModLabelModuleHandler } from './label-module.handler';

export function registerLabelHandlers(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModLabelModuleHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModLabel', 'label'));
}
