import type { ActionEvent } from '@contract/overview';

export interface CoreActionEventsPage {
  /** The earliest first. */
  readonly events: ActionEvent[];
  /** What to ask the next page with, as `afterEventId`; missing when this is the last one. */
  readonly canLoadMore?: number;
}

/** What the user has to do next, over all courses or course by course. */
export abstract class CoreCoursesMyOverviewProvider {
  /** Whether the site has a course overview, which then also shows the site home. */
  abstract isEnabled(siteId?: string): Promise<boolean>;

  abstract getActionEventsByTimesort(afterEventId?: number, siteId?: string): Promise<CoreActionEventsPage>;

  abstract invalidateActionEventsByTimesort(siteId?: string): Promise<void>;

  abstract getActionEventsByCourse(
    courseId: number,
    afterEventId?: number,
    siteId?: string,
  ): Promise<CoreActionEventsPage>;

  /** The first page of each course, by course id. */
  abstract getActionEventsByCourses(
    courseIds: readonly number[],
    siteId?: string,
  ): Promise<ReadonlyMap<number, CoreActionEventsPage>>;

  abstract invalidateActionEventsByCourses(siteId?: string): Promise<void>;
}
