import { Injectable, inject } from '@angular/core';
import { KeyValueStore } from '@platform/key-value-store';

const ADDRESS = 'https://www.google-analytics.com/collect';
const CLIENT_KEY = 'analytics_client';

/** Records page views. The identifier of the device is random and serves nothing else. */
@Injectable({ providedIn: 'root' })
export class Analytics {
  private readonly store = inject(KeyValueStore);

  async trackView(trackingId: string, page: string): Promise<void> {
    const fields = { v: '1', t: 'pageview', tid: trackingId, cid: this.client(), dp: page };
    await fetch(ADDRESS, { method: 'POST', mode: 'no-cors', body: new URLSearchParams(fields) });
  }

  private client(): string {
    const known = this.store.get(CLIENT_KEY);
    const client = known ?? crypto.randomUUID();
    if (!known) {
      this.store.set(CLIENT_KEY, client);
    }
    return client;
  }
}
