/*
 * Registers what other parts of the app ask about lessons: one handler for downloading them and
 * three for links that lead to their index, grades and report.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleGradeLinkHandlerBase } from '@core/course/links/module-grade-link-handler';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModLessonPrefetchHandler } from './lesson-prefetch.handler';
import { AddonModLessonReportLinkHandler } from './lesson-report-link.handler';

/**
 * Has to run in an injection context, because inject is called in its body and throws outside of
 * one.
 */
export function registerLessonHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModLessonPrefetchHandler());
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModLesson', 'lesson'));
  links.registerHandler(new CoreModuleGradeLinkHandlerBase('AddonModLesson', 'lesson'));
  links.registerHandler(new AddonModLessonReportLinkHandler());
}
