import { Injectable, signal } from '@angular/core';

/** As `$wide` of the theme. */
const WIDE = '(min-width: 768px)';

/** What kind of device this is. A computer's browser is the desktop edition. */
@Injectable({ providedIn: 'root' })
export class Device {
  readonly isAndroid: boolean = /Android/.test(navigator.userAgent);
  /** Its tablets call themselves a computer, but have a touch screen. */
  readonly isIOS: boolean =
    /iPhone|iPad|iPod/.test(navigator.userAgent) ||
    (/Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 1);
  /** A phone or a tablet. */
  readonly isMobile: boolean = this.isAndroid || this.isIOS;
  readonly isTablet: boolean = this.isAndroid
    ? !/Mobile/.test(navigator.userAgent)
    : this.isIOS && !/iPhone|iPod/.test(navigator.userAgent);
  readonly isWindows: boolean = /Windows/.test(navigator.userAgent);

  private readonly screenIsWide = signal(false);
  readonly isWide = this.screenIsWide.asReadonly();

  constructor() {
    const wide = window.matchMedia?.(WIDE);
    this.screenIsWide.set(wide?.matches ?? false);
    wide?.addEventListener('change', ({ matches }) => this.screenIsWide.set(matches));
  }
}
