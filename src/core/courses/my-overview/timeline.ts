/*
 * Shows the events the user has to act on, either in one list by date or in one list for each
 * course in progress. Each view has a `CoreContent` of its own, which is read when the view is
 * first shown and then kept. When the user's courses or a completion change, the stored events are
 * invalidated and the views that have been loaded catch up. A reading makes new
 * `CoreActionEventList`s and lets them catch up with those on the screen, so that pages the user
 * has already loaded do not vanish.
 */
import { Component, DestroyRef, type OnInit, inject, signal } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreCourseCards } from '../course-cards.service';
import { CoreCoursesCourseProgressComponent } from '../course-progress/course-progress';
import type { CoreEnrolledCourseRecord } from '../courses.records';
import { CoreCoursesProvider } from '../courses.service';
import { CoreCoursesMyOverviewProvider } from '../my-overview.service';
import { CoreCoursesOverviewEventsComponent } from '../overview-events/overview-events';
import { CoreActionEventList } from './action-event-list';
import { courseGroupOf, sortByName } from './course-groups';

/**
 * Each course pages through its events on its own, independent of the others.
 */
interface CourseEvents {
  readonly course: CoreEnrolledCourseRecord;
  readonly list: CoreActionEventList;
}

/** What the user has to do next: by date, or course by course. */
@Component({
  selector: 'core-courses-timeline',
  imports: [
    CoreCoursesCourseProgressComponent,
    CoreCoursesOverviewEventsComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './timeline.html',
  styleUrl: './timeline.scss',
})
export class CoreCoursesTimelineComponent implements OnInit {
  private readonly cards = inject(CoreCourseCards);
  private readonly clock = inject(CoreSiteClock);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly overview = inject(CoreCoursesMyOverviewProvider);

  protected readonly sort = signal('sortbydates');
  protected readonly timeline = new CoreContent(
    () => this.readTimeline(),
    undefined,
    'core.courses.errorgetmyoverview',
  );
  protected readonly timelineCourses = new CoreContent(
    () => this.readTimelineByCourses(),
    [],
    'core.courses.errorgetmyoverview',
  );

  constructor() {
    const events = inject(CoreEventsProvider);
    const siteId = inject(CoreSitesProvider).getCurrentSiteId();
    const observers = [
      events.on(CoreCoursesProvider.EVENT_MY_COURSES_UPDATED, () => void this.renew(), siteId),
      // What is done need not be done any more.
      events.on(CoreCourseProvider.COMPLETION_CHANGED, () => void this.renew(), siteId),
    ];
    // Without this the events would go on calling `renew` for a component that is gone.
    inject(DestroyRef).onDestroy(() => observers.forEach((observer) => observer.off()));
    [this.timeline, this.timelineCourses].forEach(({ reading }) => {
      reading.followAbsences();
      reading.followVisits();
    });
  }

  ngOnInit(): void {
    void this.timeline.load();
  }

  protected switchSort(sort: string): void {
    this.sort.set(sort);
    // A view is read on the first switch to it. Switching back shows what is there without another
    // reading.
    if (!this.shown().loaded()) {
      void this.shown().load();
    }
  }

  protected async refreshMyOverview(refresher: CoreRefresher): Promise<void> {
    // Everything has to be invalidated before the reading, or it could give what is stored. The
    // cards are included because the view by courses takes its courses from them.
    await Promise.all([this.invalidateEvents(), this.cards.invalidate()]);
    await this.shown().load();
    refresher.complete();
  }

  private shown(): CoreContent<unknown> {
    return this.sort() === 'sortbydates' ? this.timeline : this.timelineCourses;
  }

  private async renew(): Promise<void> {
    await this.invalidateEvents();
    // A view that the user has not opened yet is left out, since its first reading comes with
    // `switchSort`.
    const loaded = [this.timeline, this.timelineCourses].filter((content) => content.loaded());
    await Promise.all(loaded.map(({ reading }) => reading.catchUp()));
  }

  private async invalidateEvents(): Promise<void> {
    // `allSettled` lets the reading that follows go ahead even if one of the two could not be
    // invalidated.
    await Promise.allSettled([
      this.overview.invalidateActionEventsByTimesort(),
      this.overview.invalidateActionEventsByCourses(),
    ]);
  }

  private async readTimeline(): Promise<CoreActionEventList> {
    // Serves for the first page, without `after`, and is handed to the list for the pages that
    // follow.
    const read = (after?: number) => this.overview.getActionEventsByTimesort(after);
    const list = new CoreActionEventList(await read(), read, (error) =>
      this.domUtils.showErrorModalDefault(error, 'core.courses.errorgetmyoverview', true),
    );
    // The content still holds the old list here, as the new one is not returned yet. If the user
    // had loaded two pages, the new list would otherwise fall back to one. At the first reading
    // there is no old list and undefined is passed.
    await list.catchUp(this.timeline.value());
    return list;
  }

  /** Of the courses in progress. */
  private async readTimelineByCourses(): Promise<readonly CourseEvents[]> {
    const now = this.clock.timestamp();
    const courses = sortByName(await this.cards.read()).filter((course) => courseGroupOf(course, now) === 'inprogress');
    // Without a course in progress there is nothing to ask for, so no request is made and an empty
    // map takes its place.
    const pages = courses.length
      ? await this.overview.getActionEventsByCourses(courses.map(({ id }) => id))
      : new Map<number, never>();
    // Built after the events have arrived, so it holds the lists as they are on the screen by
    // then. It is keyed by course, as the courses may have changed in number or order.
    const shown = new Map(this.timelineCourses.value().map(({ course, list }) => [course.id, list]));
    // The lists are filled side by side, yet the result keeps the order of the courses. If one of
    // them rejects, the whole reading fails.
    return Promise.all(
      courses.map(async (course) => {
        // A course the answer does not mention gets an empty list, with nothing more to load.
        const list = new CoreActionEventList(pages.get(course.id) ?? { events: [] }, (after) =>
          this.overview.getActionEventsByCourse(course.id, after),
        );
        // Undefined for a course that was not shown before.
        await list.catchUp(shown.get(course.id));
        return { course, list };
      }),
    );
  }
}
