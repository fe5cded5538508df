import { DestroyRef, Injectable, inject } from '@angular/core';
import { CoreInterruptions } from '@core/login/interruptions.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import type { CoreTableSchema } from '@core/services/database';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DeviceNotifications } from '@platform/notifications';

/** A record of plain values. */
export type CoreLocalNotificationData = Readonly<Record<string, unknown>>;

export interface CoreLocalNotification {
  /** An integer, unique within its site and component. */
  readonly id: number;
  /** Plain text on one line. */
  readonly title: string;
  readonly text: string;
  /** When it shows, by the clock of its site. Missing, or past: at once. */
  readonly at?: Date;
  /** When it means nothing any more: one that could not show before that, since the app was closed, never does. */
  readonly until?: Date;
  /** For whoever takes the tap. */
  readonly data: CoreLocalNotificationData;
}

interface StoredNotification {
  readonly siteid: string;
  readonly component: string;
  readonly id: number;
  readonly title: string;
  readonly text: string;
  /** Milliseconds since 1970. */
  readonly at: number;
  /** The same; nothing when it has no end. */
  readonly until: number | null;
  /** JSON. */
  readonly data: string;
  /** 1 once its time has come. Its row stays, so that it does not come again when it is scheduled again. */
  readonly triggered: number;
}

const TABLE: CoreTableSchema = {
  name: 'desktop_local_notifications',
  columns: [
    { name: 'siteid', type: 'TEXT', notNull: true },
    { name: 'component', type: 'TEXT', notNull: true },
    { name: 'id', type: 'INTEGER', notNull: true },
    { name: 'title', type: 'TEXT' },
    { name: 'text', type: 'TEXT' },
    { name: 'at', type: 'INTEGER' },
    { name: 'until', type: 'INTEGER' },
    { name: 'data', type: 'JSON' },
    { name: 'triggered', type: 'BOOLEAN' },
  ],
  primaryKeys: ['siteid', 'component', 'id'],
};
const SCHEDULE = `insert into ${TABLE.name} (siteid, component, id, title, text, at, until, data, triggered)
  values (?, ?, ?, ?, ?, ?, ?, ?, 0) on conflict do update set title = excluded.title, text = excluded.text,
  until = excluded.until, data = excluded.data, triggered = triggered and at = excluded.at, at = excluded.at`;
const TAKE_DUE = `update ${TABLE.name} set triggered = 1 where triggered = 0 and siteid = ?
  and component = ? and at <= ? returning *`;
const FIND_NEXT = `select siteid, component, min(at) as at from ${TABLE.name} where triggered = 0
  group by siteid, component`;
const SEPARATOR = '/';
/** After them an account may be closed, or open again. */
const ACCOUNTS_CHANGED = [
  CoreEventsProvider.LOGIN,
  CoreEventsProvider.LOGOUT,
  CoreEventsProvider.SESSION_EXPIRED,
  CoreEventsProvider.SITE_UPDATED,
];
/** Milliseconds. Browsers take no timer for longer than 24 days. */
const LONGEST_WAIT = 24 * 60 * 60 * 1000;

/**
 * Notifications that the app itself shows at their time. What is to come lies in the database: a browser shows nothing
 * for a closed app, so what fell due meanwhile comes when it starts.
 */
@Injectable({ providedIn: 'root' })
export class CoreLocalNotificationsProvider {
  private readonly clock = inject(CoreSiteClock);
  private readonly config = inject(CoreConfigProvider);
  private readonly database = inject(CoreAppProvider).getDB();
  private readonly device = inject(DeviceNotifications);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly handlers = inject(CoreFeatureHandlers);
  private readonly init = inject(CoreInitDelegate);
  private readonly interruptions = inject(CoreInterruptions);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreLocalNotificationsProvider');
  private readonly sites = inject(CoreSitesProvider);
  private readonly callbacks = new Map<string, (data: CoreLocalNotificationData) => unknown>();
  private readonly renewals = new Map<string, (siteId: string) => Promise<unknown>>();
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    const events = inject(CoreEventsProvider);
    this.database.createTablesFromSchema([TABLE]);
    // Timers stand still while a phone sleeps.
    const wake = () => void this.start();
    document.addEventListener('visibilitychange', wake);
    ACCOUNTS_CHANGED.forEach((name) => events.on(name, wake));
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('visibilitychange', wake);
      clearTimeout(this.timer);
    });
  }

  /** The handlers of the features schedule what is to come, which makes sense only when the user has allowed it. */
  async start(): Promise<void> {
    if (this.isAllowed()) {
      this.rescheduleAll();
      await this.handlers.ready('CoreLocalNotificationsProvider');
    }
  }

  /**
   * Whether this device can show any, and the user has not refused them. Without that features offer nothing that needs them.
   * A template that asks follows the answer.
   */
  isAvailable(): boolean {
    return this.device.isAvailable();
  }

  /** Whether they show. Otherwise `allow` asks the user. */
  isAllowed(): boolean {
    return this.device.isAllowed();
  }

  /** For a tap on what needs notifications: asks the user, unless they have decided already. */
  async allow(): Promise<void> {
    if (this.isAvailable() && !this.isAllowed()) {
      await this.device.ask();
      await this.start();
    }
  }

  /**
   * Takes the place of an earlier one with the same id, component and site. One that has shown does not show again for
   * the same moment.
   */
  async schedule(notification: CoreLocalNotification, component: string, siteId: string): Promise<void> {
    // The features schedule theirs as soon as the user allows them.
    if (this.isAllowed() && !this.sites.hasLeft(siteId)) {
      const { id, title, text, at, until, data } = notification;
      const time = at?.getTime() ?? this.clock.now(siteId);
      const values = [siteId, component, id, title, text, time, until?.getTime() ?? null, JSON.stringify(data)];
      await this.database.query(SCHEDULE, values);
      this.rescheduleAll();
    }
  }

  async cancel(id: number, component: string, siteId: string): Promise<void> {
    await this.database.deleteRecords(TABLE.name, { siteid: siteId, component, id });
    await this.device.close((tag) => tag === makeTag(siteId, component, id));
  }

  /** For an account that has left this device. */
  async cancelSite(siteId: string): Promise<void> {
    await this.database.deleteRecords(TABLE.name, { siteid: siteId });
    await this.device.close((tag) => tag.startsWith(siteId + SEPARATOR));
  }

  /** The callback opens what the notifications of this component speak of. Features register theirs with their handlers. */
  registerClick(component: string, callback: (data: CoreLocalNotificationData) => unknown): void {
    this.callbacks.set(component, callback);
  }

  /** For what may move or end meanwhile: schedules the notifications of an account anew, before any of them shows. */
  registerRenewal(component: string, renew: (siteId: string) => Promise<unknown>): void {
    this.renewals.set(component, renew);
  }

  /** Opens what a tapped notification speaks of, also when the tap has started the app. */
  async open(tag: string): Promise<void> {
    await this.init.whenFirstPageShows();
    try {
      await this.interruptions.whenOver();
      await this.handlers.ready('CoreLocalNotificationsProvider');
      const [siteid, component, id] = tag.split(SEPARATOR);
      const found = await this.database.getRecords<StoredNotification>(TABLE.name, { siteid, component, id });
      for (const { data } of found) {
        await this.callbacks.get(component)?.(JSON.parse(data));
      }
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  }

  /** Shows what is due, and waits for what comes next. How each one shows is decided then. */
  rescheduleAll(): void {
    this.wait(0);
  }

  /** What was stored under the old name of a component belongs to the new one. */
  async updateComponentName(oldName: string, newName: string): Promise<void> {
    await this.database.updateRecords(TABLE.name, { component: newName }, { component: oldName });
  }

  private wait(milliseconds: number): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.showDue(), Math.min(milliseconds, LONGEST_WAIT));
  }

  private async showDue(): Promise<void> {
    const { timer } = this;
    try {
      const closed = await this.sites.getClosedSitesIds();
      await this.device.close((tag) => closed.includes(tag.split(SEPARATOR)[0]));
      const due = (await this.findNext()).filter(({ siteid, at }) => at <= this.clock.now(siteid));
      await Promise.all(due.map((first) => this.showDueOf(first)));
      const next = await this.findNext();
      // One that was scheduled meanwhile has set the timer already.
      if (next.length && timer === this.timer) {
        this.wait(Math.min(...next.map(({ siteid, at }) => at - this.clock.now(siteid))));
      }
    } catch (error) {
      this.logger.warn('Notifications could not be shown', error);
    }
  }

  /** Of a site that cannot be asked, what is known will do. */
  private async showDueOf({ siteid, component }: Pick<StoredNotification, 'siteid' | 'component'>): Promise<void> {
    await this.handlers.ready('CoreLocalNotificationsProvider');
    await this.renewals
      .get(component)?.(siteid)
      .catch(() => undefined);
    // The site may just have refused the token.
    if ((await this.sites.getClosedSitesIds()).includes(siteid)) {
      return;
    }
    const now = this.clock.now(siteid);
    const due = await this.database.query<StoredNotification>(TAKE_DUE, [siteid, component, now]);
    await this.show(due.filter(({ until }) => until === null || until > now));
  }

  /** Of each account and component that has any to come. Those of a closed account wait for its user. */
  private async findNext(): Promise<Pick<StoredNotification, 'siteid' | 'component' | 'at'>[]> {
    const closed = await this.sites.getClosedSitesIds();
    const next = await this.database.query<StoredNotification>(FIND_NEXT);
    return next.filter(({ siteid }) => !closed.includes(siteid));
  }

  private async show(notifications: readonly StoredNotification[]): Promise<void> {
    const hasSound = await this.config.get(CoreConstants.SETTINGS_NOTIFICATION_SOUND, 1);
    for (const { siteid, component, id, title, text } of notifications) {
      await this.device.show({ tag: makeTag(siteid, component, id), title, text, isSilent: !hasSound });
    }
  }
}

function makeTag(siteId: string, component: string, id: number): string {
  return [siteId, component, id].join(SEPARATOR);
}
