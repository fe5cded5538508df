import { computed, signal } from '@angular/core';
import { type DeviceNotification, DeviceNotifications } from '@platform/notifications';

/** What the system would show. It outlives the app, as the answer of the user does. */
export class MemoryNotifications extends DeviceNotifications {
  readonly answer = signal<NotificationPermission>('default');
  /** What the user says when they are asked. */
  nextAnswer: NotificationPermission = 'granted';
  shown: DeviceNotification[] = [];

  override readonly isAvailable = computed(() => this.answer() !== 'denied');
  override readonly isAllowed = computed(() => this.answer() === 'granted');

  override async ask(): Promise<void> {
    this.answer.set(this.nextAnswer);
  }

  override async show(notification: DeviceNotification): Promise<void> {
    this.shown.push(notification);
  }

  override async close(isMeant: (tag: string) => boolean): Promise<void> {
    this.shown = this.shown.filter(({ tag }) => !isMeant(tag));
  }
}
