import { Injectable, inject } from '@angular/core';
import type { PublicConfig } from '@contract/site';
import type { CoreDownloadStatus } from './constants';
import { CoreLoggerProvider } from './logger.service';

export interface CoreEventObserver {
  off(): void;
}

/**
 * The name of an event, which says what its listeners get:
 *
 *     static readonly NOTE_ADDED: CoreEventName<AddonNotesAdded> = 'addon_notes_note_added';
 */
export type CoreEventName<Data extends object = object> = string & { readonly data?: Data };
export type CoreHeard<Data> = Data & { readonly siteId?: string };

/** What follows the name of an event. */
type Given<Data> = Partial<Data> extends Data ? [data?: Data, siteId?: string] : [data: Data, siteId?: string];

interface CheckedSite {
  readonly config?: PublicConfig;
}

interface Listener extends CoreEventObserver {
  readonly siteId?: string;
  hear(data: object): unknown;
}

/** Named events between services and pages. Features add their own names. */
@Injectable({ providedIn: 'root' })
export class CoreEventsProvider {
  static readonly LOGIN = 'login';
  static readonly LOGOUT = 'logout';
  static readonly SITE_ADDED = 'site_added';
  static readonly SITE_UPDATED = 'site_updated';
  /** Whoever keeps something of the account outside its database and folder deletes that now, and is waited for. */
  static readonly SITE_DELETED = 'site_deleted';
  static readonly SESSION_EXPIRED = 'session_expired';
  static readonly SITE_POLICY_NOT_AGREED = 'site_policy_not_agreed';
  static readonly LANGUAGE_CHANGED = 'language_changed';
  static readonly LOGIN_SITE_CHECKED: CoreEventName<CheckedSite> = 'login_site_checked';
  static readonly LOGIN_SITE_UNCHECKED: CoreEventName<CheckedSite> = 'login_site_unchecked';
  static readonly NOTIFICATION_SOUND_CHANGED: CoreEventName<{ readonly enabled: boolean }> =
    'notification_sound_changed';
  static readonly FILE_SHARED = 'file_shared';
  static readonly USER_DELETED: CoreEventName<{ readonly params: Readonly<Record<string, unknown>> }> = 'user_deleted';
  /** The site has got work of the user. `courseid` names its course, if it belongs to one. */
  static readonly WORK_SENT: CoreEventName<{ readonly courseid?: number }> = 'work_sent';
  /** The site did not take work of the user, which stays on the device. */
  static readonly WORK_REFUSED = 'work_refused';
  static readonly COURSE_STATUS_CHANGED: CoreEventName<{
    readonly courseId: number;
    readonly status: CoreDownloadStatus;
  }> = 'course_status_changed';
  static readonly KEYBOARD_CHANGE: CoreEventName<{ readonly height: number }> = 'keyboard_change';

  /** Events of the device or the whole app. They get no site id, whoever is signed in. */
  private static readonly WITHOUT_SITE: readonly string[] = [
    CoreEventsProvider.LANGUAGE_CHANGED,
    CoreEventsProvider.LOGIN_SITE_CHECKED,
    CoreEventsProvider.KEYBOARD_CHANGE,
  ];

  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreEventsProvider');
  private readonly listeners = new Map<string, Set<Listener>>();
  private currentSiteId = '';

  getCurrentSiteId(): string {
    return this.currentSiteId;
  }

  /** For the registry of sites, which stands above this service: events without a site id belong to this site. */
  setCurrentSiteId(siteId: string): void {
    this.currentSiteId = siteId;
  }

  /**
   * Calls the listeners at once, with the data itself, which gets a field `siteId`: the given site or else the current
   * one.
   */
  trigger<Data extends object>(eventName: CoreEventName<Data>, ...given: Given<NoInfer<Data>>): void {
    void this.triggerAndWait(eventName, ...given);
  }

  /** The same for what has to wait until the listeners have done their work. */
  triggerAndWait<Data extends object>(eventName: CoreEventName<Data>, ...given: Given<NoInfer<Data>>): Promise<void>;
  async triggerAndWait(eventName: string, data: object = {}, siteId = ''): Promise<void> {
    const site = siteId || (CoreEventsProvider.WITHOUT_SITE.includes(eventName) ? '' : this.currentSiteId);
    const event = site ? Object.assign(data, { siteId: site }) : data;
    const listeners = this.listeners.get(eventName) ?? new Set();
    const told: Promise<void>[] = [];
    for (const listener of [...listeners]) {
      if (listeners.has(listener) && (!listener.siteId || listener.siteId === site)) {
        told.push(this.tell(listener, event, eventName));
      }
    }
    await Promise.all(told);
  }

  /** Hears that site's events or, without a site id, those of every site. The caller ends it with `off`. */
  on<Data extends object>(
    eventName: CoreEventName<Data>,
    callback: (data: CoreHeard<Data>) => void,
    siteId?: string,
  ): CoreEventObserver {
    const listeners = this.listeners.get(eventName) ?? new Set();
    this.listeners.set(eventName, listeners);
    const listener: Listener = {
      siteId,
      hear: (data) => callback(data as CoreHeard<Data>),
      off: () => listeners.delete(listener),
    };
    listeners.add(listener);
    return listener;
  }

  private async tell(listener: Listener, event: object, eventName: string): Promise<void> {
    try {
      await listener.hear(event);
    } catch (error) {
      this.logger.error(`A listener of the event "${eventName}" failed`, error);
    }
  }
}
