import { Injectable, inject, signal, untracked } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import type { CoreTableSchema } from '@core/services/database';
import { readStored, tryToStore } from '@platform/device-error';
import { showAppBadge } from '@platform/app-badge';
import { CoreSitesProvider } from './sites.service';

type Counter = {
  readonly siteid: string;
  readonly addon: string;
  readonly number: number;
};

const BADGE_TABLE: CoreTableSchema = {
  name: 'addon_pushnotifications_badge',
  columns: [
    { name: 'siteid', type: 'TEXT' },
    { name: 'addon', type: 'TEXT' },
    { name: 'number', type: 'INTEGER' },
  ],
  primaryKeys: ['siteid', 'addon'],
};

/** How much waits unread, by account and feature. All of it together stands on the icon of the app. */
@Injectable({ providedIn: 'root' })
export class CoreUnreadCounters {
  private readonly database = inject(CoreAppProvider).getDB();
  private readonly sites = inject(CoreSitesProvider);
  private readonly addons = signal<readonly string[]>([]);
  private readonly counters = signal<readonly Counter[]>([]);
  private stored?: Promise<void>;

  constructor() {
    this.database.createTablesFromSchema([BADGE_TABLE]);
  }

  /** The feature keeps a counter. What a feature has left behind that is gone does not count. */
  register(addon: string): void {
    this.addons.update((addons) => [...new Set(addons).add(addon)]);
  }

  /** Brings back what was known when the app was closed. Until then all counters are 0. */
  load(): Promise<void> {
    return (this.stored ??= readStored(this.database.getAllRecords<Counter>(BADGE_TABLE.name), []).then((counters) =>
      this.counters.set(counters),
    ));
  }

  /** Of one feature or of all together. Templates that ask follow it. */
  count(siteId: string, addon?: string): number {
    return this.sum((counter) => counter.siteid === siteId && (!addon || counter.addon === addon));
  }

  async update(addon: string, number: number, siteid: string): Promise<void> {
    await this.load();
    if (this.sites.hasLeft(siteid)) {
      return;
    }
    const isOther = (counter: Counter) => counter.siteid !== siteid || counter.addon !== addon;
    this.counters.update((counters) => [...counters.filter(isOther), { siteid, addon, number }]);
    this.showTotal();
    await tryToStore(this.database.insertRecord(BADGE_TABLE.name, { siteid, addon, number }));
  }

  /** Forgets those of an account. */
  async clean(siteid: string): Promise<void> {
    await this.load();
    this.counters.update((counters) => counters.filter((counter) => counter.siteid !== siteid));
    this.showTotal();
    await this.database.deleteRecords(BADGE_TABLE.name, { siteid });
  }

  showTotal(): void {
    showAppBadge(untracked(() => this.sum(() => true)));
  }

  private sum(isWanted: (counter: Counter) => boolean): number {
    const wanted = this.counters().filter((counter) => this.addons().includes(counter.addon) && isWanted(counter));
    return wanted.reduce((total, { number }) => total + number, 0);
  }
}
