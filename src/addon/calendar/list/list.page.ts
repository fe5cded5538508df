/*
 * Lists the coming events in windows of days and opens one of them beside the list. Loading starts
 * from a progress value: the current one to go on, or the empty one to begin again after a refresh
 * or an absence. A load replaces that value only when it succeeds, so the old list stays visible
 * until then. The visible events are computed from the progress, the chosen course and the
 * categories, which arrive separately. Reading a window also schedules its reminders.
 */
import {
  type AfterViewInit,
  Component,
  DestroyRef,
  type OnInit,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { CourseCategory } from '@contract/courses';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreMoreRowsComponent, FIRST_ROWS } from '@core/components/more-rows';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import type { CoreEnrolledCourseRecord } from '@core/courses/courses.records';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CorePopovers } from '@core/navigation/popovers.service';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonCalendarHelperProvider } from '../calendar-helper.service';
import type { AddonCalendarEvent } from '../calendar.records';
import { AddonCalendarProvider } from '../calendar.service';
import { concernsCourse } from './course-filter';

type CourseChoice = Pick<CoreEnrolledCourseRecord, 'id' | 'fullname' | 'category'>;

/** What was read, window after window. */
interface Progress {
  readonly events: readonly AddonCalendarEvent[];
  /**
   * Where the next window begins, in days from now. Zero marks a fresh start, which also reads the
   * courses.
   */
  readonly daysLoaded: number;
  /**
   * Adds up over the whole list and is not set back when a window does bring events.
   */
  readonly emptyEventsTimes: number;
}

const EVENT_PAGE = 'AddonCalendarEventPage';
/**
 * Stands for the entry of the picker that shows every course; no course of the list is expected to
 * have it.
 */
const ALL_COURSES = -1;
/** After more empty windows than that nothing is expected to come. */
const MAX_EMPTY_WINDOWS = 5;
const NOTHING: Progress = { events: [], daysLoaded: 0, emptyEventsTimes: 0 };

/** The coming events of the account, with one of them beside the list. */
@Component({
  selector: 'page-addon-calendar-list',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreLoadMoreComponent,
    CoreLoadingComponent,
    CoreMoreRowsComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './list.page.html',
  styleUrl: './list.page.scss',
})
export class AddonCalendarListPage implements OnInit, AfterViewInit {
  /** The event to open at once. */
  readonly eventId = input<number>();

  private readonly calendar = inject(AddonCalendarProvider);
  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly helper = inject(AddonCalendarHelperProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly navCtrl = inject(CoreNavController);
  private readonly popovers = inject(CorePopovers);
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;
  private readonly siteId = this.site.getId();
  private readonly split = viewChild.required(CoreSplitViewComponent);
  private readonly content = viewChild.required(IonContent);
  private readonly progress = signal(NOTHING);
  private readonly categories = signal<readonly CourseCategory[]>([]);
  private readonly latest = latest();
  /**
   * The reload begun by the latest refresh. Loading more waits for it.
   */
  private refreshing?: Promise<void>;

  protected readonly eventPage = EVENT_PAGE;
  protected readonly notifications = inject(CoreLocalNotificationsProvider);
  protected readonly courses = signal<readonly CourseChoice[]>([]);
  /** Nothing for all courses. */
  protected readonly course = signal<CourseChoice | undefined>(undefined);
  /**
   * Filtering works on what is loaded and reads nothing, so changing the course takes effect at
   * once.
   */
  protected readonly filteredEvents = computed(() => {
    const { events } = this.progress();
    const course = this.course();
    const siteHomeId = this.site.getSiteHomeId();
    return course ? events.filter((event) => concernsCourse(event, course, this.categories(), siteHomeId)) : events;
  });
  /** How many of them are drawn: a month may have thousands. */
  protected readonly drawn = signal(FIRST_ROWS);
  /**
   * The same limit as in readOn, so more is offered exactly as long as another call would still
   * read a window.
   */
  protected readonly canLoadMore = computed(() => this.progress().emptyEventsTimes <= MAX_EMPTY_WINDOWS);
  protected readonly eventsLoaded = signal(false);
  protected readonly reading = new CoreReading(() => this.fetchEvents());

  constructor() {
    // After an absence the list begins again from the first window, because the days already read
    // may have changed.
    this.reading.followAbsences(() => this.load(NOTHING));
    const observer = inject(CoreEventsProvider).on(
      AddonCalendarProvider.DEFAULT_NOTIFICATION_TIME_CHANGED,
      () => void this.calendar.scheduleEventsNotifications(this.progress().events, this.siteId),
      this.siteId,
    );
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  async ngOnInit(): Promise<void> {
    await this.fetchEvents();
    this.eventsLoaded.set(true);
  }

  ngAfterViewInit(): void {
    // The split view is a view child and can be used only from this point on. Without an id
    // nothing is opened.
    const id = this.eventId();
    if (id) {
      void this.split().push(EVENT_PAGE, { id });
    }
  }

  /** Adds the events of the next window that has any. */
  protected readonly fetchEvents = action(async () => {
    // Going on during a refresh would extend the old list and, as the later load, could displace
    // the refreshed one. The wait cannot throw, since load handles its own failures.
    await this.refreshing;
    await this.load(this.progress());
  });

  protected async refreshEvents(refresher: CoreRefresher): Promise<void> {
    // Waits for both and ignores failures, so the reload takes place even if one of them could not
    // be invalidated.
    await Promise.allSettled([
      this.calendar.invalidateEventsList(this.courses(), this.siteId),
      this.coursesProvider.invalidateCategories(0, true, this.siteId),
    ]);
    // Kept in the field before waiting, so that a call for more events made meanwhile finds it.
    this.refreshing = this.load(NOTHING);
    await this.refreshing;
    refresher.complete();
  }

  protected readonly openCourseFilter = action(async (event: Event) => {
    const load = () =>
      import('@core/components/forms/course-picker-menu-popover').then((m) => m.CoreCoursePickerMenuPopoverComponent);
    const all = { id: ALL_COURSES, fullname: this.lang.instant('core.fulllistofcourses') };
    const params = { courses: [all, ...this.courses()], courseId: this.course()?.id ?? ALL_COURSES };
    const chosen = await this.popovers.open<CourseChoice>(load, params, event);
    if (chosen) {
      // The entry for all courses has id -1 and is not found here, which gives undefined and so no
      // filter. Looking the course up also brings its category, which the filter needs. Closing
      // the picker without a choice changes nothing.
      this.course.set(this.courses().find(({ id }) => id === chosen.id));
      await this.content().scrollToTop();
    }
  });

  protected readonly openSettings = action(() => this.navCtrl.push('AddonCalendarSettingsPage'));

  /** Goes on from there. Never fails: then the list stays as it was. */
  private load(progress: Progress): Promise<void> {
    return this.latest(
      (isLatest) =>
        this.reading.knownFirst(
          async () => {
            // Courses are read on a fresh start only; going on with later windows keeps those
            // already there.
            if (!progress.daysLoaded) {
              this.courses.set(await this.coursesProvider.getUserCourses(false, this.siteId));
            }
            return this.readOn(progress);
          },
          () => isLatest() && this.load(progress),
        ),
      (next) => {
        this.reading.succeeded();
        this.progress.set(next);
        // Not waited for: the list can be shown before the categories are there.
        void this.loadCategories(next.events);
      },
      (error) => {
        this.reading.failed(error, 'addon.calendar.errorloadevents');
      },
    );
  }

  /** Reads up to the next window that has new events: one that lasts for ages stands in all of them. */
  private async readOn({ events, daysLoaded, emptyEventsTimes }: Progress): Promise<Progress> {
    // Built once, which is enough because the loop ends with the first window that adds anything.
    const known = new Set(events.map(({ id }) => id));
    // Going on from a count of 0, six windows in a row without new events end the search. If two
    // were empty before some events came, four more suffice later.
    while (emptyEventsTimes <= MAX_EMPTY_WINDOWS) {
      const found: AddonCalendarEvent[] = await this.calendar.getEventsList(daysLoaded, undefined, this.siteId);
      // Moves on before looking at the result, so an empty window is not read again.
      daysLoaded += AddonCalendarProvider.DAYS_INTERVAL;
      // Sorted among themselves and then appended. Events already listed keep their places.
      const added = found.filter(({ id }) => !known.has(id)).sort((a, b) => a.timestart - b.timestart);
      if (added.length) {
        added.forEach((event) => this.helper.formatEventData(event));
        // Takes the whole window, not just the new events, so known ones are scheduled again with
        // what was just read. Failing to schedule does not keep the list from showing.
        this.calendar.scheduleEventsNotifications(found, this.siteId).catch(() => undefined);
        return { events: [...events, ...added], daysLoaded, emptyEventsTimes };
      }
      emptyEventsTimes++;
    }
    return { events, daysLoaded, emptyEventsTimes };
  }

  /** Only the filter needs them, and it does without when they do not come. */
  private async loadCategories(events: readonly AddonCalendarEvent[]): Promise<void> {
    // Categories are read just when an event belongs to one. If that fails the list is empty, and
    // the filter then keeps all events of categories instead of hiding some.
    if (events.some(({ categoryid }) => categoryid > 0)) {
      const categories = await this.coursesProvider.getCategories(0, true, this.siteId).catch(() => []);
      this.categories.set(categories);
    }
  }
}
