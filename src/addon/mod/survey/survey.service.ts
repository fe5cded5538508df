/*
 * Reads surveys and their questions from a site and writes answers and views to it. The cache keys
 * of both readings begin with the key of the course, so one invalidation by that prefix reaches
 * them together, and a submission names the same prefix as outdated.
 */
import { Injectable, inject } from '@angular/core';
import type { SurveyQuestion } from '@contract/survey';
import { findActivity } from '@core/course/find-activity';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { AddonModSurveyOfflineAnswers, AddonModSurveyRecord } from './survey.records';

/** The survey activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyProvider {
  static readonly COMPONENT = 'AddonModSurvey';

  private readonly sites = inject(CoreSitesProvider);

  async getSurvey(courseId: number, moduleId: number, siteId?: string): Promise<AddonModSurveyRecord> {
    // Looks in the list of the whole course and compares the course module's id, which is not the
    // survey's own id.
    return findActivity(await this.getSurveys(courseId, siteId), ({ coursemodule }) => coursemodule === moduleId);
  }

  async getSurveys(courseId: number, siteId?: string): Promise<readonly AddonModSurveyRecord[]> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [courseId] };
    const options = { cacheKey: `${courseKey(courseId)}surveys` };
    return (await site.readShared('mod_survey_get_surveys_by_courses', args, options)).surveys;
  }

  async getQuestions(courseId: number, surveyid: number, siteId?: string): Promise<SurveyQuestion[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: `${courseKey(courseId)}questions` };
    return (await site.read('mod_survey_get_questions', { surveyid }, options)).questions;
  }

  /** The next reading asks the site for the surveys of the course and their questions. */
  async invalidateSurveyData(courseId: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKeyStartingWith(courseKey(courseId));
  }

  /**
   * Only the survey's id and the answers go to the site; the name, user and text of the row serve
   * the app alone. The course is used just for the cache prefix, so that the done flag is read
   * anew afterwards.
   */
  async submitAnswersOnline(
    { surveyid, courseid, answers }: AddonModSurveyOfflineAnswers,
    siteId: string,
    callid: string,
  ): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_survey_submit_answers', { surveyid, answers }, { callid, outdates: courseKey(courseid) });
  }

  async logView(surveyid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_survey_log_view', { surveyid });
  }
}

/**
 * The colon at the end keeps courses apart when keys are matched by their start: without it, the
 * key of course 4 would also fit course 42.
 */
function courseKey(courseId: number): string {
  return `AddonModSurvey:${courseId}:`;
}
