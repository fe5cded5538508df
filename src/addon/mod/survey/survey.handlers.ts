/*
 * Registers the survey's prefetch and index link handlers with their delegates. It has to run in
 * an injection context, which the fields of the prefetch handler need as well.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModSurveyPrefetchHandler } from './survey-prefetch.handler';

export function registerSurveyHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModSurveyPrefetchHandler());
  inject(CoreContentLinksDelegate).registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModSurvey', 'survey'));
}
