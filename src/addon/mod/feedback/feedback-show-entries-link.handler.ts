/*
 * Leads the address of a feedback's responses to the list of respondents, or to a single attempt
 * if showcompleted names one. The module lookup and the navigation stay with the base class.
 */
import type { CoreUrlParams } from '@core/contentlinks/content-links.records';
import type { CoreCourseModuleBasicInfo } from '@core/course/course.service';
import type { CorePagePlace } from '@core/navigation/pages';
import { AddonModFeedbackPageLinkHandler } from './feedback-page-link.handler';

/** Opens the address of all responses, and that of one of them. */
export class AddonModFeedbackShowEntriesLinkHandler extends AddonModFeedbackPageLinkHandler {
  /**
   * Set after the base constructor has run, and so takes the place of the pattern made there.
   */
  override readonly pattern = /\/mod\/feedback\/show_entries\.php.*[?&](?:id|showcompleted)=\d+/;

  constructor() {
    super('ShowEntries', 'show_entries', (params) => ({ name: 'AddonModFeedbackRespondentsPage', params }));
  }

  protected override async findPage(
    module: CoreCourseModuleBasicInfo,
    params: CoreUrlParams,
    siteId: string,
  ): Promise<CorePagePlace> {
    const { id: moduleId, instance: feedbackId } = module;
    if (!params['showcompleted']) {
      return super.findPage(module, params, siteId);
    }
    // The attempt page takes the whole record, so it is fetched before the page opens.
    const attempt = await this.feedbacks.getAttempt(feedbackId, parseInt(params['showcompleted'], 10), siteId);
    return { name: 'AddonModFeedbackAttemptPage', params: { moduleId, attempt, feedbackId } };
  }
}
