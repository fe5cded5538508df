import { Injectable } from '@angular/core';

export interface CoreEventObserver {
  off(): void;
}

export type CoreEventData = Record<string, unknown> & { siteId?: string };

/** Named events between services and pages. Features add their own names. */
@Injectable({ providedIn: 'root' })
export class CoreEventsProvider {
  static readonly LOGIN = 'login';
  static readonly LOGOUT = 'logout';
  static readonly SITE_ADDED = 'site_added';
  static readonly SITE_UPDATED = 'site_updated';
  static readonly SITE_DELETED = 'site_deleted';
  static readonly SESSION_EXPIRED = 'session_expired';
  static readonly LANGUAGE_CHANGED = 'language_changed';
  static readonly LOGIN_SITE_CHECKED = 'login_site_checked';
  static readonly LOGIN_SITE_UNCHECKED = 'login_site_unchecked';
  static readonly NOTIFICATION_SOUND_CHANGED = 'notification_sound_changed';
  static readonly FILE_SHARED = 'file_shared';
  static readonly USER_DELETED = 'user_deleted';
  static readonly COURSE_STATUS_CHANGED = 'course_status_changed';
  static readonly KEYBOARD_CHANGE = 'keyboard_change';

  /** Calls the listeners at once, with `siteId` added to the data. */
  trigger(eventName: string, data?: object, siteId?: string): void {
    throw new Error(`not built ${eventName} ${data} ${siteId}`);
  }

  /** With a site id, only that site's events are heard. */
  on<Data = CoreEventData>(eventName: string, callback: (data: Data) => void, siteId?: string): CoreEventObserver {
    throw new Error(`not built ${eventName} ${callback} ${siteId}`);
  }
}
