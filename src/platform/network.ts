import { Injectable, signal } from '@angular/core';

/** What browsers tell of the connection, where they do. */
interface Connection extends EventTarget {
  readonly type?: string;
  readonly saveData?: boolean;
}

/** Whether the device has a network, and whether it is one that costs the user. */
@Injectable({ providedIn: 'root' })
export class Network {
  private readonly connection = (navigator as { connection?: Connection }).connection;
  private readonly wasOnline = signal(navigator.onLine);
  private readonly isLimited = signal(this.costs());

  readonly limited = this.isLimited.asReadonly();

  constructor() {
    const look = () => this.wasOnline.set(navigator.onLine);
    addEventListener('online', look);
    addEventListener('offline', look);
    document.addEventListener('visibilitychange', look);
    this.connection?.addEventListener('change', () => this.isLimited.set(this.costs()));
  }

  /**
   * Templates and effects hear of changes. Some browsers do not tell a page that was loaded without a network when it is
   * back: then whoever asks, as each request does, finds out for all.
   */
  online(): boolean {
    const isOnline = navigator.onLine;
    if (this.wasOnline() !== isOnline) {
      queueMicrotask(() => this.wasOnline.set(navigator.onLine));
    }
    return isOnline;
  }

  private costs(): boolean {
    return this.connection?.type === 'cellular' || this.connection?.saveData === true;
  }
}
