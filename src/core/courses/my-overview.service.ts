import { Injectable, inject } from '@angular/core';
import type { ActionEvent } from '@contract/overview';
import { CoreSitesProvider } from '@core/sites/sites.service';

export interface CoreActionEventsPage {
  /** The earliest first. */
  readonly events: readonly ActionEvent[];
  /** What to ask the next page with, as `afterEventId`; missing when this is the last one. */
  readonly canLoadMore?: number;
}

const BY_TIME_KEY = 'CoreCoursesMyOverview:bytime';
const BY_COURSES_KEY = 'CoreCoursesMyOverview:bycourses';
const EVENTS_PAGE = 10;

/** What the user has to do next, over all courses or course by course. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesMyOverviewProvider {
  private readonly sites = inject(CoreSitesProvider);

  /** Whether the site has a course overview, which then also shows the site home. */
  async isEnabled(siteId?: string): Promise<boolean> {
    return (await this.sites.getSite(siteId)).wsAvailable('core_overview_get_events');
  }

  async getActionEventsByTimesort(after?: number, siteId?: string): Promise<CoreActionEventsPage> {
    const site = await this.sites.getSite(siteId);
    const args = { after, limit: EVENTS_PAGE };
    return toPage(await site.read('core_overview_get_events', args, { cacheKey: BY_TIME_KEY }));
  }

  async invalidateActionEventsByTimesort(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(BY_TIME_KEY);
  }

  async getActionEventsByCourse(courseId: number, after?: number, siteId?: string): Promise<CoreActionEventsPage> {
    return (await this.readByCourses([courseId], after, siteId)).get(courseId)!;
  }

  /** The first page of each course, by course id. */
  getActionEventsByCourses(
    courseIds: readonly number[],
    siteId?: string,
  ): Promise<ReadonlyMap<number, CoreActionEventsPage>> {
    return this.readByCourses(courseIds, undefined, siteId);
  }

  async invalidateActionEventsByCourses(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(BY_COURSES_KEY);
  }

  private async readByCourses(
    courseIds: readonly number[],
    after?: number,
    siteId?: string,
  ): Promise<ReadonlyMap<number, CoreActionEventsPage>> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [...courseIds], after, limit: EVENTS_PAGE };
    const { courses } = await site.read('core_overview_get_course_events', args, { cacheKey: BY_COURSES_KEY });
    return new Map(courses.map((course) => [course.courseid, toPage(course)]));
  }
}

function toPage({ events, canLoadMore }: { events: ActionEvent[]; canLoadMore: boolean }): CoreActionEventsPage {
  return { events, canLoadMore: canLoadMore ? events.at(-1)?.id : undefined };
}
