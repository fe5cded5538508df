/*
 * Shows one event and lets the user choose its reminder. The event and the reminder settings are
 * read side by side on opening, and the content counts as loaded when both are done. Opening,
 * refreshing and reading again go through the same fetch, which formats the event, then derives
 * title, time label and course name from it and puts them into signals for the template. A change
 * of the default reminder time reaches the page through a site event.
 */
import { Component, DestroyRef, type OnInit, inject, input, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonCalendarHelperProvider } from '../calendar-helper.service';
import type { AddonCalendarEvent } from '../calendar.records';
import { AddonCalendarProvider } from '../calendar.service';
import { AddonCalendarReminderComponent } from '../reminder/reminder';

/** One event, and when the user is reminded of it. */
@Component({
  selector: 'page-addon-calendar-event',
  imports: [
    AddonCalendarReminderComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './event.page.html',
  styleUrl: './event.page.scss',
})
export class AddonCalendarEventPage implements OnInit {
  readonly id = input.required<number>();

  private readonly calendar = inject(AddonCalendarProvider);
  private readonly course = inject(CoreCourseProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly helper = inject(AddonCalendarHelperProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;
  private readonly siteId = this.site.getId();
  private readonly latest = latest();

  protected readonly notifications = inject(CoreLocalNotificationsProvider);
  protected readonly event = signal<AddonCalendarEvent | undefined>(undefined);
  protected readonly title = signal('');
  /** Deadlines and other dates of activities begin nothing: their kind says what they are. */
  protected readonly timeLabel = signal('');
  protected readonly courseName = signal('');
  protected readonly eventLoaded = signal(false);
  protected readonly reading = new CoreReading(() => this.fetchEvent());
  /** Minutes before the start; 0 for no reminder, -1 for the default. */
  protected readonly notificationTime = signal(-1);
  protected readonly defaultTime = signal(0);

  constructor() {
    // Keeps the default current while the page is open, for instance when it is changed in the
    // settings. The observer is taken off with the page, or it would go on setting a signal nobody
    // shows.
    const observer = inject(CoreEventsProvider).on(
      AddonCalendarProvider.DEFAULT_NOTIFICATION_TIME_CHANGED,
      ({ time }) => this.defaultTime.set(time),
      this.siteId,
    );
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  async ngOnInit(): Promise<void> {
    await Promise.all([this.fetchEvent(), this.readReminder()]);
    this.eventLoaded.set(true);
  }

  protected async refreshEvent(refresher: CoreRefresher): Promise<void> {
    // A failed invalidation is ignored: the event is fetched all the same, and the refresher still
    // gets its completion.
    await this.calendar.invalidateEvent(this.id(), this.siteId).catch(() => undefined);
    await this.fetchEvent();
    refresher.complete();
  }

  protected async updateNotificationTime(event: AddonCalendarEvent, minutes: number): Promise<void> {
    // Set before saving, so the choice shows at once and does not wait for the database.
    this.notificationTime.set(minutes);
    await this.calendar.updateNotificationTime(event, minutes, this.siteId);
  }

  /** Never fails. After a failure the event that was shown stays. */
  private async fetchEvent(): Promise<void> {
    await this.latest(
      () => this.reading.knownFirst(() => this.calendar.getEvent(this.id(), this.siteId)),
      async (event: AddonCalendarEvent) => {
        // Formatting changes the event in place and has to come before the steps below, which look
        // at its moduleIcon.
        this.helper.formatEventData(event);
        if (event.moduleIcon) {
          // Must precede the title, which falls back on this name.
          event.moduleName = this.nameModule(event);
        }
        this.reading.succeeded();
        this.event.set(event);
        const kind = this.nameKind(event);
        // The kind of event comes first, then the name of the activity, and the event's own name
        // when neither has a text.
        this.title.set(kind ?? event.moduleName ?? event.name);
        // A kind serves as label just for events of activities. Others, even with a kind in words,
        // get the label for the start time.
        this.timeLabel.set((event.moduleIcon && kind) || this.lang.instant('addon.calendar.eventstarttime'));
        // Comes last because it may have to wait; the event, title and label are already set by
        // then.
        this.courseName.set(await this.readCourseName(event));
      },
      (error) => this.reading.failed(error, 'addon.calendar.errorloadevent'),
    );
  }

  private async readReminder(): Promise<void> {
    const [chosen, preset] = await Promise.all([
      this.calendar.getEventNotificationTimeOption(this.id(), this.siteId),
      this.calendar.getDefaultNotificationTime(this.siteId),
    ]);
    this.notificationTime.set(chosen);
    this.defaultTime.set(preset);
  }

  private async readCourseName({ courseid }: AddonCalendarEvent): Promise<string> {
    // An event without a course, or one of the site home, gets an empty name and no course is
    // read.
    const isInCourse = courseid && courseid !== this.site.getSiteHomeId();
    return isInCourse ? (await this.courses.getUserCourse(courseid, true, this.siteId)).fullname : '';
  }

  private nameModule({ modulename }: AddonCalendarEvent): string | undefined {
    const name = this.course.translateModuleName(modulename);
    // A result that still contains the key prefix means there is no translation. Giving undefined
    // lets the title fall back on the event's name.
    return name.includes('core.mod_') ? undefined : name;
  }

  /** The kind of the event in words, where there are any. */
  private nameKind({ eventtype, modulename, moduleIcon }: AddonCalendarEvent): string | undefined {
    // For type due and module assign the keys are addon.calendar.typedue and core.mod_assign.due.
    // The calendar's own text wins if both exist.
    const keys = [`addon.calendar.type${eventtype}`, ...(moduleIcon ? [`core.mod_${modulename}.${eventtype}`] : [])];
    const texts = keys.map((key) => this.lang.instant(key));
    // A text equal to its key counts as missing.
    return texts.find((text, index) => text !== keys[index]);
  }
}
