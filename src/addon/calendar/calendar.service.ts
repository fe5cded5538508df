import { Injectable, inject } from '@angular/core';
import type { CalendarEvent } from '@contract/calendar';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreDates } from '@core/services/dates';
import { CoreError } from '@core/services/error';
import type { CoreEventName } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { settleAll } from '@core/services/settle-all';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import { type AddonCalendarStoredEvent, EVENTS } from './calendar.records';

type WithId = Pick<CalendarEvent, 'id'>;
type ChosenTime = Pick<AddonCalendarStoredEvent, 'id' | 'notificationtime'>;

const DAY = 24 * 60 * 60;
const FOLLOWS_DEFAULT = -1;
const [KEY, ...VALUES] = EVENTS.columns.map(({ name }) => name).filter((name) => name !== 'notificationtime');
/** A reminder that the user chose stays. */
const STORE = `insert into ${EVENTS.name} (${[KEY, ...VALUES].join(', ')}, notificationtime)
  values (${[KEY, ...VALUES].map(() => '?').join(', ')}, ${FOLLOWS_DEFAULT})
  on conflict do update set ${VALUES.map((name) => `${name} = excluded.${name}`).join(', ')}`;
const FIND_BEGINNING = `select id from ${EVENTS.name} where timestart >= ? and timestart < ?`;
const FIND_CHOSEN = `select id, notificationtime from ${EVENTS.name} where notificationtime <> ${FOLLOWS_DEFAULT}`;

/** What is on in an account, and the reminders of it. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarProvider {
  /** The events are read in windows of so many days. */
  static readonly DAYS_INTERVAL = 30;
  /** Owns the reminders among the local notifications. */
  static readonly COMPONENT = 'AddonCalendarEvents';
  /** Event of an account: its default reminder has changed. */
  static readonly DEFAULT_NOTIFICATION_TIME_CHANGED: CoreEventName<{ readonly time: number }> =
    'AddonCalendarDefaultNotificationTimeChangedEvent';
  static readonly DEFAULT_NOTIFICATION_TIME_SETTING = 'qvaCalendarDefaultNotifTime';
  /** Minutes before the start. */
  static readonly DEFAULT_NOTIFICATION_TIME = 60;
  static readonly EVENTS_TABLE = EVENTS.name;
  private static readonly ROOT_CACHE_KEY = 'AddonCalendar:';

  private readonly clock = inject(CoreSiteClock);
  private readonly config = inject(CoreConfigProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly dates = inject(CoreDates);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('AddonCalendarProvider');
  private readonly notifications = inject(CoreLocalNotificationsProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  /** How many reminders the user has chosen since the app started. */
  private choices = 0;

  /** The events of one window, which begins so many days from now. */
  async getEventsList(
    daysToStart = 0,
    daysInterval = AddonCalendarProvider.DAYS_INTERVAL,
    siteId?: string,
  ): Promise<CalendarEvent[]> {
    const site = await this.sites.getSite(siteId);
    const timestart = this.clock.timestamp(site.getId()) + DAY * daysToStart;
    const span = { timestart, timeend: timestart + DAY * daysInterval };
    const courses = withSiteHome(await this.courses.getUserCourses(false, site.getId()), site);
    // Without a network nobody knows the groups of a course that is new. The events of before will do.
    const groups = await this.groups.getUserGroups(courses, site.getId()).catch(() => undefined);
    const args = {
      options: { userevents: 1, siteevents: 1, ...span },
      events: { courseids: courses.map(({ id }) => id), groupids: groups?.map(({ id }) => id) ?? [] },
    } as const;
    const cacheKey = this.getEventsListCacheKey(daysToStart, daysInterval);
    const options = { cacheKey, getCacheUsingCacheKey: true, preferCache: !groups };
    const answer = await site.read('core_calendar_get_calendar_events', args, options);
    const { events } = answer;
    this.storeEventsInLocalDB(events, site.getId()).catch((error) =>
      this.logger.warn('The events were not stored', error),
    );
    if (groups && !site.whyOld(answer)) {
      await this.keepEvents(events, site);
      this.cancelOthers(events, span, site.getId()).catch((error) =>
        this.logger.warn('Deleted events may still remind the user', error),
      );
    }
    return events;
  }

  /** @param courses those of the user */
  async invalidateEventsList(courses: readonly WithId[], siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await settleAll([
      this.courses.invalidateUserCourses(site.getId()),
      this.groups.invalidateUserGroups(withSiteHome(courses, site), site.getId()),
      // With the single events: whoever opens one from the list finds the same there.
      site.invalidateWsCacheForKeyStartingWith(AddonCalendarProvider.ROOT_CACHE_KEY),
    ]);
  }

  /** Without a network an event that came in a list will do. */
  async getEvent(id: number, siteId?: string): Promise<CalendarEvent> {
    const site = await this.sites.getSite(siteId);
    const args = { events: { eventids: [id] } };
    try {
      const { events } = await site.read('core_calendar_get_calendar_events', args, {
        cacheKey: this.getEventCacheKey(id),
      });
      if (!events.length) {
        throw new CoreError('local', '', 'notfound');
      }
      return events[0];
    } catch (error) {
      const stored = CoreError.isSilence(error) && (await this.getEventFromLocalDb(id, siteId).catch(() => undefined));
      if (!stored) {
        throw error;
      }
      return stored;
    }
  }

  /** The lists are asked for anew, too, before what they say of the event counts again. */
  async invalidateEvent(id: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await settleAll([
      site.invalidateWsCacheForKey(this.getEventCacheKey(id)),
      site.ageAnswersStartingWith(this.getEventsListPrefixCacheKey()),
    ]);
  }

  async getEventFromLocalDb(id: number, siteId?: string): Promise<AddonCalendarStoredEvent> {
    return (await this.sites.getSiteDb(siteId)).getRecord(EVENTS.name, { id });
  }

  async getAllEventsFromLocalDb(siteId?: string): Promise<AddonCalendarStoredEvent[]> {
    return (await this.sites.getSiteDb(siteId)).getAllRecords(EVENTS.name);
  }

  /** With the reminder that stands in the record. */
  async storeEventInLocalDb(event: AddonCalendarStoredEvent, siteId?: string): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).insertRecord(EVENTS.name, { ...event });
  }

  /** The reminders that the user chose stay. */
  async storeEventsInLocalDB(events: readonly CalendarEvent[], siteId?: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const valuesOf = (event: CalendarEvent) =>
      [KEY, ...VALUES].map((name) => event[name as keyof CalendarEvent] ?? null);
    await database.batch(events.map((event) => [STORE, valuesOf(event)]));
  }

  /** In minutes before the start, as all reminders; 0 for none. */
  getDefaultNotificationTime(siteId?: string): Promise<number> {
    return this.config.get(this.getDefaultKey(siteId), AddonCalendarProvider.DEFAULT_NOTIFICATION_TIME);
  }

  setDefaultNotificationTime(minutes: number, siteId?: string): Promise<void> {
    return this.config.set(this.getDefaultKey(siteId), minutes);
  }

  /** What the user chose for the event; -1 when it follows the default. */
  async getEventNotificationTimeOption(id: number, siteId?: string): Promise<number> {
    const event = await this.getEventFromLocalDb(id, siteId).catch(() => undefined);
    return event?.notificationtime ?? FOLLOWS_DEFAULT;
  }

  /** What holds for the event. */
  async getEventNotificationTime(id: number, siteId?: string): Promise<number> {
    const minutes = await this.getEventNotificationTimeOption(id, siteId);
    return minutes === FOLLOWS_DEFAULT ? this.getDefaultNotificationTime(siteId) : minutes;
  }

  async updateNotificationTime(event: CalendarEvent, minutes: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    if (!this.sites.isLoggedIn()) {
      return Promise.reject();
    }
    this.choices++;
    // Both at once: the user may close the app right after the choice.
    await settleAll([
      site.getDb().updateRecords(EVENTS.name, { notificationtime: minutes }, { id: event.id }),
      this.scheduleEventNotification(event, minutes, site.getId()),
    ]);
  }

  /** @param minutes -1 for the default */
  async scheduleEventNotification(
    event: CalendarEvent,
    minutes: number,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    if (!this.notifications.isAvailable()) {
      return;
    }
    const { id, name, timestart, timeduration } = event;
    const before = minutes === FOLLOWS_DEFAULT ? await this.getDefaultNotificationTime(siteId) : minutes;
    if (before === 0) {
      await this.notifications.cancel(id, AddonCalendarProvider.COMPONENT, siteId);
    } else if (!isOver(event, this.clock.timestamp(siteId))) {
      const reminder = {
        id,
        title: this.textUtils.replaceNewLines(name, ' '),
        text: this.dates.date(timestart * 1000).format('lll'),
        at: new Date((timestart - before * 60) * 1000),
        until: new Date((timestart + timeduration) * 1000),
        data: { eventid: id, siteid: siteId },
      };
      await this.notifications.schedule(reminder, AddonCalendarProvider.COMPONENT, siteId);
    }
  }

  async scheduleEventsNotifications(
    events: readonly CalendarEvent[],
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    if (!this.notifications.isAvailable()) {
      return;
    }
    const preset = await this.getDefaultNotificationTime(siteId);
    const times = await this.readChosenTimes(siteId);
    const chosen = new Map(times.map(({ id, notificationtime }) => [id, notificationtime]));
    const now = this.clock.timestamp(siteId);
    const coming = events.filter((event) => !isOver(event, now));
    await settleAll(
      coming.map((event) => this.scheduleEventNotification(event, chosen.get(event.id) ?? preset, siteId)),
    );
  }

  /** The coming events of every stored account. One that cannot be read keeps the reminders that it has. */
  async scheduleAllSitesEventsNotifications(): Promise<void> {
    if (this.notifications.isAvailable()) {
      const ids = await this.sites.getSitesIds();
      await Promise.allSettled(ids.map((id) => this.scheduleSite(id)));
    }
  }

  /** Those of one account. */
  async scheduleSite(siteId: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    if (!site.isLoggedOut() && !this.isCalendarDisabledInSite(site)) {
      await this.scheduleEventsNotifications(await this.getEventsList(undefined, undefined, siteId), siteId);
    }
  }

  isCalendarDisabledInSite(site = this.sites.getCurrentSite()): boolean {
    return site?.isFeatureDisabled('CoreMainMenuDelegate_AddonCalendar') ?? false;
  }

  async isDisabled(siteId?: string): Promise<boolean> {
    return this.isCalendarDisabledInSite(await this.sites.getSite(siteId));
  }

  getEventsListPrefixCacheKey(): string {
    return `${AddonCalendarProvider.ROOT_CACHE_KEY}events:`;
  }

  getEventsListCacheKey(daysToStart: number, daysInterval: number): string {
    return `${this.getEventsListPrefixCacheKey()}${daysToStart}:${daysInterval}`;
  }

  getEventCacheKey(id: number): string {
    return `${AddonCalendarProvider.ROOT_CACHE_KEY}event:${id}`;
  }

  /** Each event of a new list counts as read by itself, so that it opens at once. */
  private async keepEvents(events: readonly CalendarEvent[], site: CoreSite): Promise<void> {
    const answers = events.map((event) => ({
      cacheKey: this.getEventCacheKey(event.id),
      args: { events: { eventids: [event.id] } },
      answer: { events: [event] },
    }));
    await tryToStore(site.keepAnswers('core_calendar_get_calendar_events', answers));
  }

  private async readChosenTimes(siteId: string): Promise<ChosenTime[]> {
    const { choices } = this;
    const times = await (await this.sites.getSiteDb(siteId)).query<ChosenTime>(FIND_CHOSEN);
    // What the user chose meanwhile is scheduled already. An older choice may not replace it.
    return choices === this.choices ? times : this.readChosenTimes(siteId);
  }

  /** Events of that time which the site does not name any more remind nobody. */
  private async cancelOthers(
    events: readonly CalendarEvent[],
    { timestart, timeend }: Pick<CalendarEvent, 'timestart'> & { readonly timeend: number },
    siteId: string,
  ): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const known = await database.query<WithId>(FIND_BEGINNING, [timestart, timeend]);
    const named = new Set(events.map(({ id }) => id));
    const others = known.filter(({ id }) => !named.has(id));
    await settleAll(others.map(({ id }) => this.notifications.cancel(id, AddonCalendarProvider.COMPONENT, siteId)));
  }

  private getDefaultKey(siteId = this.sites.getCurrentSiteId()): string {
    return `${AddonCalendarProvider.DEFAULT_NOTIFICATION_TIME_SETTING}#${siteId}`;
  }
}

/** Its events are everybody's. */
function withSiteHome(courses: readonly WithId[], site: CoreSite): WithId[] {
  return [...courses, { id: site.getSiteHomeId() }];
}

function isOver({ timestart, timeduration }: CalendarEvent, now: number): boolean {
  return timestart + timeduration <= now;
}
