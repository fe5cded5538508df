import { Injectable, inject } from '@angular/core';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { Subject } from 'rxjs';

/** What a site has told this device. */
export interface AddonPushNotificationData {
  /** Id of the stored account. */
  readonly site: string;
  /** True or 1: news of the site. False or 0: a private message. */
  readonly notif: unknown;
  readonly title?: string;
  readonly message?: string;
  readonly [field: string]: unknown;
}

/** Hands pushes to the features: "receive" as they come, "click" when the user taps one. */
@Injectable({ providedIn: 'root' })
export class AddonPushNotificationsDelegate {
  private readonly counters = inject(CoreUnreadCounters);
  private readonly notifications = {
    receive: new Subject<AddonPushNotificationData>(),
    click: new Subject<AddonPushNotificationData>(),
  };

  on(kind: 'receive' | 'click'): Pick<Subject<AddonPushNotificationData>, 'subscribe'> {
    return this.notifications[kind];
  }

  received(data: AddonPushNotificationData): void {
    this.notifications.receive.next(data);
  }

  clicked(data: AddonPushNotificationData): void {
    this.notifications.click.next(data);
  }

  /** The feature keeps a number of what is unread. */
  registerCounterHandler(addon: string): void {
    this.counters.register(addon);
  }
}
