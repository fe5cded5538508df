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
  private readonly isOnline = signal(navigator.onLine);
  private readonly isLimited = signal(this.costs());

  readonly online = this.isOnline.asReadonly();
  readonly limited = this.isLimited.asReadonly();

  constructor() {
    for (const event of ['online', 'offline']) {
      addEventListener(event, () => this.isOnline.set(navigator.onLine));
    }
    this.connection?.addEventListener('change', () => this.isLimited.set(this.costs()));
  }

  private costs(): boolean {
    return this.connection?.type === 'cellular' || this.connection?.saveData === true;
  }
}
