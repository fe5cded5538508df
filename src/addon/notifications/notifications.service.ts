import { Injectable, inject } from '@angular/core';
import type { NotificationPreferences, SiteNotification } from '@contract/notifications';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreTurns } from '@core/services/turns';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';

export const NOTIFICATIONS = 'AddonNotifications';
const LISTS = 'AddonNotifications:list:';
const COUNT = 'AddonNotifications:count';
const PREFERENCES = 'AddonNotifications:preferences';

/** What has changed since a list was begun. */
interface Reading {
  /** Ids of what was marked as read. On the site it has gone over from the unread ones to the read ones. */
  readonly marked: Set<number>;
  /** Ids of all that were given out. */
  readonly given: Set<number>;
  /** Calls that go on. */
  readonly marking: Set<Promise<unknown>>;
}

interface NotificationsPage {
  readonly notifications: readonly SiteNotification[];
  /** Whether they are those of before, since the site gave no new ones. */
  readonly isOld: boolean;
}

/** What the site tells the user: what is new in the courses. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsProvider {
  static readonly LIST_LIMIT = 20;
  /** Event: notifications were marked as read. */
  static readonly READ_CHANGED_EVENT = 'addon_notifications_read_changed';
  /** Event: there may be new notifications. */
  static readonly READ_CRON_EVENT = 'addon_notifications_read_cron';

  /** Of the local notifications that a computer shows for those of a site. */
  static readonly PUSH_SIMULATION_COMPONENT = 'AddonNotificationsPushSimulation';

  private readonly counters = inject(CoreUnreadCounters);
  private readonly events = inject(CoreEventsProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly readings = new Map<string, Reading>();
  private readonly turns = new CoreTurns();
  /** Lists that are being read. Nothing goes over from the unread ones to the read ones meanwhile. */
  private readonly listing = new Set<Promise<unknown>>();
  /** Id of the newest notification of which open lists were told, by site. */
  private readonly newest = new Map<string, number>();

  /** Newest first. The offset counts all that were given out, also those that were marked as read since. */
  async getUnreadNotifications(offset: number, limit: number, siteId?: string): Promise<NotificationsPage> {
    const site = await this.sites.getSite(siteId);
    return this.list(site, async () => {
      if (!offset) {
        // An earlier list may still be read. It keeps its own.
        this.readings.delete(site.getId());
      }
      const { marked, given } = this.readingOf(site.getId());
      const next = await this.read(site, false, offset, Math.max(0, offset - marked.size), limit);
      next.notifications.forEach(({ id }) => given.add(id));
      return next;
    });
  }

  /** Newest first, without those that were unread when the list was begun. */
  async getReadNotifications(offset: number, limit: number, siteId?: string): Promise<NotificationsPage> {
    const site = await this.sites.getSite(siteId);
    const { marked, given } = this.readingOf(site.getId());
    return this.list(site, async () => {
      const { notifications, isOld } = await this.read(site, true, offset, offset, limit + marked.size);
      const next = notifications.filter(({ id }) => !given.has(id)).slice(0, limit);
      next.forEach(({ id }) => given.add(id));
      return { notifications: next, isOld };
    });
  }

  /** Two at a time, which leaves room for what the user opens next. One that fails stays unread. */
  async markNotificationsRead(ids: readonly number[], siteId = this.sites.getCurrentSiteId()): Promise<void> {
    const left = ids.values();
    const markOneByOne = async () => {
      for (const id of left) {
        await this.markNotificationRead(id, siteId).catch(() => undefined);
      }
    };
    await this.turns.take(() => Promise.all([markOneByOne(), markOneByOne()]));
  }

  async markNotificationRead(notificationid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    while (this.listing.size) {
      await Promise.allSettled(this.listing);
    }
    const { marked, marking } = this.readingOf(site.getId());
    const call = site
      .write('core_notification_mark_notification_read', { notificationid })
      .then(() => site.ageAnswersStartingWith(LISTS));
    marking.add(call);
    try {
      await call;
      marked.add(notificationid);
    } finally {
      marking.delete(call);
    }
  }

  async invalidateNotificationsList(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKeyStartingWith(LISTS);
  }

  /** Asks the site how many are unread. Gives the newest of them. */
  async updateUnreadCount(siteId: string): Promise<SiteNotification[]> {
    const site = await this.sites.getSite(siteId);
    if (!site.wsAvailable('core_notification_get_notifications')) {
      return [];
    }
    await site.invalidateWsCacheForKey(COUNT);
    const args = { read: false, from: 0, limit: AddonNotificationsProvider.LIST_LIMIT };
    const read = () => site.read('core_notification_get_notifications', args, { cacheKey: COUNT });
    const { notifications, total } = await site.preferNewAnswers(read);
    await this.counters.update(NOTIFICATIONS, total, siteId);
    return notifications;
  }

  /** The same for whoever has not heard of news yet: tells open lists when there is some. */
  async lookForNews(siteId: string): Promise<SiteNotification[]> {
    const notifications = await this.updateUnreadCount(siteId);
    const known = this.newest.get(siteId);
    const newest = Math.max(known ?? 0, ...notifications.map(({ id }) => id));
    this.newest.set(siteId, newest);
    if (known !== undefined && newest > known) {
      this.events.trigger(AddonNotificationsProvider.READ_CRON_EVENT, {}, siteId);
    }
    return notifications;
  }

  isNotificationPreferencesEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_notification_get_preferences') ?? false;
  }

  async getNotificationPreferences(siteId?: string): Promise<NotificationPreferences> {
    const site = await this.sites.getSite(siteId);
    return site.read('core_notification_get_preferences', {}, { cacheKey: PREFERENCES });
  }

  async invalidateNotificationPreferences(siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(PREFERENCES);
  }

  /** Without a network a list comes as it came before, though the site has counted otherwise by then. */
  private async read(
    site: CoreSite,
    read: boolean,
    offset: number,
    from: number,
    limit: number,
  ): Promise<NotificationsPage> {
    const options = { cacheKey: `${LISTS}${read ? 'read' : 'unread'}:${offset}`, getCacheUsingCacheKey: true };
    const answer = await site.read('core_notification_get_notifications', { read, from, limit }, options);
    return { notifications: answer.notifications, isOld: !!site.whyOld(answer) };
  }

  private async list<Result>(site: CoreSite, read: () => Promise<Result>): Promise<Result> {
    const listing = Promise.allSettled(this.readingOf(site.getId()).marking).then(read);
    this.listing.add(listing);
    try {
      return await listing;
    } finally {
      this.listing.delete(listing);
    }
  }

  private readingOf(siteId: string): Reading {
    const reading = this.readings.get(siteId) ?? { marked: new Set(), given: new Set(), marking: new Set() };
    this.readings.set(siteId, reading);
    return reading;
  }
}
