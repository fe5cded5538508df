import { Injectable, inject } from '@angular/core';
import type { UnixSeconds } from '@contract/common';
import type { FeedbackAnswers, FeedbackItem, FeedbackPageResult } from '@contract/feedback';
import type { SiteAnswer } from '@contract/functions';
import { findActivity } from '@core/course/find-activity';
import type { CoreEventName } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type {
  AddonModFeedbackAccessInfo,
  AddonModFeedbackAnalysis,
  AddonModFeedbackAttempt,
  AddonModFeedbackNonRespondent,
  AddonModFeedbackPageResponses,
  AddonModFeedbackRecord,
  AddonModFeedbackResponsesAnalysis,
  AddonModFeedbackFormSubmittedData,
} from './feedback.records';

const PREFIX = 'AddonModFeedback:';
/** How many responses the site gives at once. */
const PAGE = 20;

/** Feedbacks on the site: their forms, and what was answered. The group 0 stands for all participants. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackProvider {
  static readonly COMPONENT = 'AddonModFeedback';
  /** Event: a form was left after pages of it were sent or stored. */
  static readonly FORM_SUBMITTED: CoreEventName<AddonModFeedbackFormSubmittedData> =
    'addon_mod_feedback_form_submitted';

  private readonly sites = inject(CoreSitesProvider);

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await this.sites.getSite(siteId)).wsAvailable('mod_feedback_get_feedbacks_by_courses');
  }

  async getFeedback(courseId: number, moduleId: number, siteId?: string): Promise<AddonModFeedbackRecord> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [courseId] };
    const options = { cacheKey: courseKey(courseId) };
    const { feedbacks } = await site.readShared('mod_feedback_get_feedbacks_by_courses', args, options);
    return findActivity(feedbacks, ({ coursemodule }) => coursemodule === moduleId);
  }

  async getFeedbackAccessInformation(feedbackid: number, siteId?: string): Promise<AddonModFeedbackAccessInfo> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_feedback_get_access', { feedbackid }, { cacheKey: `${stateKey(feedbackid)}own` });
  }

  /** In the order of the form, page breaks included. */
  async getItems(feedbackid: number, siteId?: string): Promise<{ items: FeedbackItem[] }> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_feedback_get_items', { feedbackid }, { cacheKey: `${PREFIX}${feedbackid}:items` });
  }

  /** Of the response that is not handed in yet. */
  async getCurrentValues(feedbackid: number, siteId?: string): Promise<FeedbackAnswers> {
    return (await this.readCurrentValues(feedbackid, siteId)).values;
  }

  /** The version of a page; 0 while it was not answered. Nothing where the site does not tell. */
  async getPageVersion(feedbackid: number, page: number, siteId?: string): Promise<UnixSeconds | null> {
    const { versions } = await this.readCurrentValues(feedbackid, siteId);
    return versions ? (versions[page] ?? 0) : null;
  }

  /** At which the user goes on with it; 0 from the start. */
  async getResumePage(feedbackid: number, siteId?: string): Promise<number> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${stateKey(feedbackid)}own` };
    return (await site.read('mod_feedback_get_resume_page', { feedbackid }, options)).goPage;
  }

  /** Sends one page of a form. */
  async processPageOnline(
    feedbackid: number,
    page: number,
    responses: AddonModFeedbackPageResponses,
    goPrevious: boolean,
    siteId?: string,
    callid?: string,
    known?: UnixSeconds,
  ): Promise<FeedbackPageResult> {
    const site = await this.sites.getSite(siteId);
    const args = { feedbackid, page, responses, goPrevious, known };
    return site.write('mod_feedback_submit_page', args, { callid, outdates: stateKey(feedbackid) });
  }

  /** Without the right to see more, how many responses and questions there are. */
  async getAnalysis(feedbackid: number, groupid = 0, siteId?: string): Promise<AddonModFeedbackAnalysis> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${stateKey(feedbackid)}analysis` };
    return site.read('mod_feedback_get_analysis', { feedbackid, groupid }, options);
  }

  async getResponsesAnalysis(
    feedbackid: number,
    groupid: number,
    page: number,
    siteId?: string,
  ): Promise<AddonModFeedbackResponsesAnalysis> {
    const site = await this.sites.getSite(siteId);
    const args = { feedbackid, groupid, page, perpage: PAGE };
    return site.read('mod_feedback_get_attempts', args, { cacheKey: responsesKey(feedbackid) });
  }

  async getAllResponsesAnalysis(
    feedbackId: number,
    groupId: number,
    siteId?: string,
  ): Promise<{ attempts: AddonModFeedbackAttempt[] }> {
    const attempts = await readAll(async (page) => {
      const { attempts: named, anonattempts } = await this.getResponsesAnalysis(feedbackId, groupId, page, siteId);
      return { rows: named, isLast: named.length < PAGE && anonattempts.length < PAGE };
    });
    return { attempts };
  }

  async invalidateResponsesAnalysisData(feedbackId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(responsesKey(feedbackId));
  }

  async getAttempt(feedbackid: number, attemptid: number, siteId?: string): Promise<AddonModFeedbackAttempt> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_feedback_get_attempt', { feedbackid, attemptid }, { cacheKey: responsesKey(feedbackid) });
  }

  async getNonRespondents(
    feedbackid: number,
    groupid: number,
    page: number,
    siteId?: string,
  ): Promise<SiteAnswer<'mod_feedback_get_non_respondents'>> {
    const site = await this.sites.getSite(siteId);
    const args = { feedbackid, groupid, page, perpage: PAGE };
    return site.read('mod_feedback_get_non_respondents', args, { cacheKey: responsesKey(feedbackid) });
  }

  async getAllNonRespondents(
    feedbackId: number,
    groupId: number,
    siteId?: string,
  ): Promise<{ users: AddonModFeedbackNonRespondent[] }> {
    const users = await readAll(async (page) => {
      const { users: rows } = await this.getNonRespondents(feedbackId, groupId, page, siteId);
      return { rows, isLast: rows.length < PAGE };
    });
    return { users };
  }

  /** The next reading asks the site for the form, for what the user may do there, and for all that was answered. */
  async invalidateContent(feedbackId: number, courseId: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await Promise.all([
      site.invalidateWsCacheForKey(courseKey(courseId)),
      site.invalidateWsCacheForKeyStartingWith(`${PREFIX}${feedbackId}:`),
    ]);
  }

  /** @param formViewed whether the user has seen the questions, and not only what stands before them */
  async logView(feedbackid: number, formViewed = false, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_feedback_log_view', { feedbackid, formViewed });
  }

  private async readCurrentValues(
    feedbackid: number,
    siteId?: string,
  ): Promise<SiteAnswer<'mod_feedback_get_current_values'>> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${stateKey(feedbackid)}own` };
    return site.read('mod_feedback_get_current_values', { feedbackid }, options);
  }
}

async function readAll<Row>(
  read: (page: number) => Promise<{ readonly rows: readonly Row[]; readonly isLast: boolean }>,
): Promise<Row[]> {
  const all: Row[] = [];
  for (let page = 0; ; page++) {
    const { rows, isLast } = await read(page);
    all.push(...rows);
    if (isLast) {
      return all;
    }
  }
}

function courseKey(courseId: number): string {
  return `${PREFIX}course:${courseId}`;
}

/** All that changes with a page that is sent. */
function stateKey(feedbackId: number): string {
  return `${PREFIX}${feedbackId}:state:`;
}

function responsesKey(feedbackId: number): string {
  return `${stateKey(feedbackId)}responses`;
}
