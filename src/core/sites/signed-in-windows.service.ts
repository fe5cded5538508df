import { Injectable, inject } from '@angular/core';
import { KeyValueStore } from '@platform/key-value-store';

/** Remembers which accounts have signed the browser in to their site, by opening a window there. */
@Injectable({ providedIn: 'root' })
export class CoreSignedInWindows {
  private readonly store = inject(KeyValueStore);

  has(siteId: string): boolean {
    return this.store.get(keyOf(siteId)) !== undefined;
  }

  remember(siteId: string): void {
    this.store.set(keyOf(siteId), '');
  }

  forget(siteId: string): void {
    this.store.delete(keyOf(siteId));
  }
}

function keyOf(siteId: string): string {
  return `CoreSignedInWindows:${siteId}`;
}
