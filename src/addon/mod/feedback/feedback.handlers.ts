/*
 * Registers what the feedback activity adds to two delegates: a handler that downloads it, and
 * handlers that turn addresses of the site into pages of the app. The addresses for one feedback
 * differ only in their script and target page, so a small local function builds their handlers
 * from a name, a script and a mapping of parameters.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModFeedbackPageLinkHandler } from './feedback-page-link.handler';
import { AddonModFeedbackPrefetchHandler } from './feedback-prefetch.handler';
import { AddonModFeedbackShowEntriesLinkHandler } from './feedback-show-entries-link.handler';

/**
 * Must run in an injection context, since it calls `inject` itself.
 */
export function registerFeedbackHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModFeedbackPrefetchHandler());
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModFeedback', 'feedback'));
  links.registerHandler(new AddonModFeedbackShowEntriesLinkHandler());
  const register = (...about: ConstructorParameters<typeof AddonModFeedbackPageLinkHandler>) =>
    links.registerHandler(new AddonModFeedbackPageLinkHandler(...about));
  register('Complete', 'complete', (params) => ({ name: 'AddonModFeedbackFormPage', params }));
  // A preview is the form page with one more parameter; `place` is spread first, so `preview`
  // holds whatever the address brought.
  register('Print', 'print', (place) => ({ name: 'AddonModFeedbackFormPage', params: { ...place, preview: true } }));
  register('Analysis', 'analysis', (place) => ({
    name: 'AddonModFeedbackIndexPage',
    params: { ...place, tab: 'analysis' },
  }));
  register('NonRespondents', 'show_nonrespondents', (params) => ({
    name: 'AddonModFeedbackNonRespondentsPage',
    params,
  }));
}
