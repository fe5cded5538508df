import { DestroyRef, type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import { CoreCourseProvider } from '@core/course/course.service';
import { CorePage } from '@core/navigation/page';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import type { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseCards } from './course-cards.service';
import type { CoreEnrolledCourseRecord } from './courses.records';
import { CoreCoursesProvider } from './courses.service';

/** With fewer courses the user sees them all without a filter. */
const MANY = 6;

/**
 * The user's courses on a screen that lists them. It is made with the component that shows them, and follows when the
 * user joins a course or gets on in one.
 */
export class CoreOwnCourses {
  private readonly cards = inject(CoreCourseCards);
  private readonly provider = inject(CoreCoursesProvider);
  private readonly page = inject(CorePage, { optional: true });
  private readonly content: CoreContent<readonly CoreEnrolledCourseRecord[]>;
  /** What the site has told of them since they were read. */
  private readonly news = linkedSignal<unknown, readonly CoreEnrolledCourseRecord[]>({
    source: () => this.content.value(),
    computation: () => [],
  });
  private readonly latest = latest();

  readonly courses = computed(() =>
    this.content.value().map((course) => ({ ...course, ...this.news().find(({ id }) => id === course.id) })),
  );
  readonly loaded: Signal<boolean>;
  readonly reading: CoreReading;
  /** What the user looks for among them. Once they are read anew all of them show. */
  readonly filter = linkedSignal({ source: () => this.content.value(), computation: () => '' });
  readonly showFilter = signal(false);

  /** @param defaultError key of the text for an error without one */
  constructor(defaultError: string) {
    this.content = new CoreContent(() => this.read(), [], defaultError);
    this.loaded = this.content.loaded;
    this.reading = this.content.reading;
    this.reading.followAbsences();
    const events = inject(CoreEventsProvider);
    const siteId = inject(CoreSitesProvider).getCurrentSiteId();
    const observers = [
      events.on(CoreCoursesProvider.EVENT_MY_COURSES_UPDATED, () => void this.reading.catchUp(), siteId),
      events.on(CoreCourseProvider.COMPLETION_CHANGED, () => void this.updateProgress(), siteId),
    ];
    inject(DestroyRef).onDestroy(() => observers.forEach((observer) => observer.off()));
  }

  load(): Promise<void> {
    return this.content.load();
  }

  refresh(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.cards.invalidate());
  }

  /** One that is open can be closed, however few are left. */
  canFilter(courses: readonly CoreEnrolledCourseRecord[]): boolean {
    return courses.length >= MANY || this.showFilter();
  }

  switchFilter(): void {
    this.filter.set('');
    this.showFilter.update((shown) => !shown);
  }

  /** Those of the list whose name holds what the user looks for. */
  find<Course extends { fullname: string }>(courses: readonly Course[]): readonly Course[] {
    const wanted = this.filter().trim().toLowerCase();
    return courses.filter(({ fullname }) => fullname.toLowerCase().includes(wanted));
  }

  /** The page may have begun to read them before it was drawn. */
  private async read(): Promise<readonly CoreEnrolledCourseRecord[]> {
    const begun = await this.page?.takeReading<readonly CoreEnrolledCourseRecord[] | undefined>();
    return begun ?? this.cards.read();
  }

  private updateProgress(): Promise<void> {
    return this.latest(
      () => this.provider.getUserCourses(),
      (courses) => this.news.set(courses),
      () => this.news.set([]),
    );
  }
}
