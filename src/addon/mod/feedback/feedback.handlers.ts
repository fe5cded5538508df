import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { AddonModFeedbackPageLinkHandler } from './feedback-page-link.handler';
import { AddonModFeedbackPrefetchHandler } from './feedback-prefetch.handler';
import { AddonModFeedbackShowEntriesLinkHandler } from './feedback-show-entries-link.handler';

const [INDEX, FORM, NON_RESPONDENTS] = [
  'AddonModFeedbackIndexPage',
  'AddonModFeedbackFormPage',
  'AddonModFeedbackNonRespondentsPage',
];

export function registerFeedbackHandlers(): void {
  inject(CoreCourseModulePrefetchDelegate).registerHandler(new AddonModFeedbackPrefetchHandler());
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new CoreModuleIndexLinkHandlerBase('AddonModFeedback', 'feedback'));
  links.registerHandler(new AddonModFeedbackShowEntriesLinkHandler());
  links.registerHandler(new AddonModFeedbackPageLinkHandler('Complete', 'complete', FORM));
  links.registerHandler(new AddonModFeedbackPageLinkHandler('Print', 'print', FORM, { preview: true }));
  links.registerHandler(new AddonModFeedbackPageLinkHandler('Analysis', 'analysis', INDEX, { tab: 'analysis' }));
  links.registerHandler(new AddonModFeedbackPageLinkHandler('NonRespondents', 'show_nonrespondents', NON_RESPONDENTS));
}
