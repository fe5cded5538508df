import { Injectable, inject } from '@angular/core';
import { KeyValueStore } from '@platform/key-value-store';

/** Not with a token of the app, so it stays when that ends. */
const BY_USER = 'by user';

/** Remembers which accounts are signed in to their site in the browser, too: by a window of the app, or to sign in to it. */
@Injectable({ providedIn: 'root' })
export class CoreSignedInWindows {
  private readonly store = inject(KeyValueStore);

  has(siteId: string): boolean {
    return this.store.get(keyOf(siteId)) !== undefined;
  }

  /** Whether its user did it on the site's own page. */
  isByUser(siteId: string): boolean {
    return this.store.get(keyOf(siteId)) === BY_USER;
  }

  remember(siteId: string, isByUser = this.isByUser(siteId)): void {
    this.store.set(keyOf(siteId), isByUser ? BY_USER : '');
  }

  forget(siteId: string): void {
    this.store.delete(keyOf(siteId));
  }
}

function keyOf(siteId: string): string {
  return `CoreSignedInWindows:${siteId}`;
}
