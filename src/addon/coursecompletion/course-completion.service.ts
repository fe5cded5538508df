import { Injectable, inject } from '@angular/core';
import type { CompletionCriterion, CompletionReport } from '@contract/completion-report';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';

export type AddonCourseCompletionCriterion = CompletionCriterion;

export interface AddonCourseCompletionStatus extends CompletionReport {
  /** Translation key. */
  readonly statusText: string;
}

/** How the cache keys of all that is read here begin. */
export const COMPLETION_KEYS = 'AddonCourseCompletion:';

/** How far users are from completing a course. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionProvider {
  private readonly sites = inject(CoreSitesProvider);

  isPluginViewEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_completion_get_report') ?? false;
  }

  async getCompletion(courseid: number, userid: number): Promise<AddonCourseCompletionStatus> {
    const site = await this.sites.getSite();
    const options = { cacheKey: reportKey(courseid, userid) };
    const report = await site.read('core_completion_get_report', { courseid, userid }, options);
    return { ...report, statusText: `addon.coursecompletion.${report.state}` };
  }

  /** The site refuses the report of a course that is never complete. */
  async hasReport(courseId: number, userId: number): Promise<boolean> {
    try {
      await this.getCompletion(courseId, userId);
      return true;
    } catch (error) {
      return !CoreError.isRefusal(error);
    }
  }

  async invalidateCourseCompletion(courseId: number, userId: number): Promise<void> {
    await (await this.sites.getSite()).invalidateWsCacheForKey(reportKey(courseId, userId));
  }

  /** Whoever is asked about. Without an id for every course. */
  async invalidateReports(courseId?: number): Promise<void> {
    const start = courseId === undefined ? COMPLETION_KEYS : `${COMPLETION_KEYS}${courseId}:`;
    await (await this.sites.getSite()).invalidateWsCacheForKeyStartingWith(start);
  }

  /** For the signed-in user. */
  async markCourseAsSelfCompleted(courseid: number): Promise<void> {
    const site = await this.sites.getSite();
    const outdates = reportKey(courseid, site.getUserId());
    await site.write('core_completion_mark_course_complete', { courseid }, { outdates });
  }
}

function reportKey(courseId: number, userId: number): string {
  return `${COMPLETION_KEYS}${courseId}:${userId}`;
}
