import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleGradeLinkHandlerBase } from '@core/course/links/module-grade-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModQuizAttemptLinkHandler } from './quiz-attempt-link.handler';
import { AddonModQuizIndexLinkHandler } from './quiz-link.handler';
import { AddonModQuizPrefetchHandler } from './quiz-prefetch.handler';

export function registerQuizHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModQuizPrefetchHandler());
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new AddonModQuizIndexLinkHandler());
  links.registerHandler(new AddonModQuizAttemptLinkHandler());
  links.registerHandler(new CoreModuleGradeLinkHandlerBase('AddonModQuiz', 'quiz'));
}
