import { Injectable, signal } from '@angular/core';

/** What kind of device this is. A computer's browser is the desktop edition. */
@Injectable({ providedIn: 'root' })
export class Device {
  readonly isMobile: boolean = false;
  readonly isAndroid: boolean = false;
  readonly isWide = signal(false).asReadonly();
}
