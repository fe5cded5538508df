import { Injectable, signal } from '@angular/core';

/** Whether the device has a network, and whether it is one that the user pays for. */
@Injectable({ providedIn: 'root' })
export class Network {
  readonly online = signal(navigator.onLine).asReadonly();
  readonly limited = signal(false).asReadonly();
}
