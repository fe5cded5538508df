import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { KeyValueStore } from '@platform/key-value-store';

/** Milliseconds. So exactly does a site tell its time. */
const SECOND = 1000;
const MINUTE = 60 * SECOND;

/**
 * The clocks of the stored sites. A time that a site tells or hears counts by its clock, whatever this device says. What
 * only the device knows, such as the age of a stored answer, counts by `Date`.
 */
@Injectable({ providedIn: 'root' })
export class CoreSiteClock {
  private readonly store = inject(KeyValueStore);
  private currentSiteId = '';

  /** For the registry of sites, which stands above this service. */
  setCurrentSiteId(siteId: string): void {
    this.currentSiteId = siteId;
  }

  /** In milliseconds. */
  now(siteId?: string): number {
    return Date.now() + this.getLead(siteId);
  }

  /** In whole Unix seconds, as sites tell time. */
  timestamp(siteId?: string): number {
    return Math.floor(this.now(siteId) / SECOND);
  }

  /** Milliseconds by which the site is ahead of this device. */
  getLead(siteId = this.currentSiteId): number {
    return Number(this.store.get(keyOf(siteId)) ?? 0);
  }

  /** The site told `time` between the moment when the device had asked and this one. */
  follow(siteId: string, time: number, asked: number): void {
    const lead = this.getLead(siteId);
    const [least, most] = [time - Date.now(), time + SECOND - asked];
    const found = Math.max(least, Math.min(lead, most));
    if (found !== lead) {
      this.store.set(keyOf(siteId), String(found));
    }
  }
}

/** For what a component computes from the time, in Unix seconds: it is computed again each minute. */
export function followClock(): () => number {
  const clock = inject(CoreSiteClock);
  const minute = signal(0);
  const tick = () => minute.update((count) => count + 1);
  const ticking = setInterval(tick, MINUTE);
  // Timers stand still while a phone sleeps.
  document.addEventListener('visibilitychange', tick);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(ticking);
    document.removeEventListener('visibilitychange', tick);
  });
  return () => {
    minute();
    return clock.timestamp();
  };
}

function keyOf(siteId: string): string {
  return `CoreSiteClock:${siteId}`;
}
