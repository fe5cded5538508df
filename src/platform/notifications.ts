import { Injectable, computed, signal } from '@angular/core';

export interface DeviceNotification {
  /** Names it when it is tapped. A later one with the same tag takes its place. */
  readonly tag: string;
  readonly title: string;
  readonly text: string;
  readonly isSilent: boolean;
}

const ICON = 'assets/img/icon-192.png';

/** What the system shows outside the app, also while that is closed. */
@Injectable({ providedIn: 'root' })
export class DeviceNotifications {
  private readonly permission = signal(readPermission());
  /** False once the user has refused them. */
  readonly isAvailable = computed(() => this.permission() !== 'denied');
  /** Until the user has allowed them none shows. */
  readonly isAllowed = computed(() => this.permission() === 'granted');

  constructor() {
    // The user can also decide in the settings of the browser.
    navigator.permissions?.query({ name: 'notifications' }).then(
      (status) => status.addEventListener('change', () => this.permission.set(readPermission())),
      () => undefined,
    );
  }

  /** Asks the user. Browsers want a tap before it. */
  async ask(): Promise<void> {
    this.permission.set(await Notification.requestPermission());
  }

  async show({ tag, title, text, isSilent }: DeviceNotification): Promise<void> {
    // A page of its own can show none on phones.
    const worker = await navigator.serviceWorker.ready;
    // Otherwise nobody would notice one that takes the place of another. TypeScript does not know the option.
    const noticed = { renotify: true };
    await worker.showNotification(title, { ...noticed, tag, body: text, silent: isSilent, icon: ICON });
  }

  /** Takes away those that the user has neither tapped nor dismissed. */
  async close(isMeant: (tag: string) => boolean): Promise<void> {
    // A browser that keeps nothing for the app refuses even the question.
    const worker = await navigator.serviceWorker?.getRegistration().catch(() => undefined);
    const shown = (await worker?.getNotifications()) ?? [];
    shown.filter(({ tag }) => isMeant(tag)).forEach((notification) => notification.close());
  }
}

function readPermission(): NotificationPermission {
  return 'Notification' in window && 'serviceWorker' in navigator ? Notification.permission : 'denied';
}
