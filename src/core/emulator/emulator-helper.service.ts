import { Injectable, inject } from '@angular/core';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import type { CoreTableSchema } from '@core/services/database';
import { CoreSitesProvider } from '@core/sites/sites.service';

export interface CoreEmulatorItem {
  readonly id: number;
  /** Unix seconds. */
  readonly timecreated: number;
}

/** The newest item that was seen, by component. */
export const LAST_SEEN: CoreTableSchema = {
  name: 'core_emulator_last_received_notification',
  columns: [
    { name: 'component', type: 'TEXT', primaryKey: true },
    { name: 'id', type: 'INTEGER' },
    { name: 'timecreated', type: 'INTEGER' },
  ],
};

/** Does on computers what only phones have. */
@Injectable({ providedIn: 'root' })
export class CoreEmulatorHelperProvider {
  private readonly localNotifications = inject(CoreLocalNotificationsProvider);
  private readonly sites = inject(CoreSitesProvider);

  constructor() {
    this.sites.createTablesFromSchema([LAST_SEEN]);
  }

  /**
   * No site sends anything to a computer. So each item that is newer than all that were seen before shows as a local
   * notification of the component. The first time there is nothing to compare with.
   */
  async checkNewNotifications<Item extends CoreEmulatorItem>(
    component: string,
    getItems: (siteId: string) => Promise<readonly Item[]>,
    describe: (item: Item) => Promise<{ readonly title: string; readonly text: string }>,
    siteId: string,
  ): Promise<void> {
    const items = (await getItems(siteId)).toSorted(compareAge);
    const database = await this.sites.getSiteDb(siteId);
    const [seen] = await database.getRecords<CoreEmulatorItem>(LAST_SEEN.name, { component });
    const isNew = (item: Item) => !seen || compareAge(item, seen) > 0;
    if (seen) {
      for (const item of items.filter(isNew)) {
        const texts = await describe(item);
        const notification = { id: item.id, ...texts, data: { site: siteId } };
        await this.localNotifications.schedule(notification, component, siteId);
      }
    }
    const newest = items.findLast(isNew);
    if (newest || !seen) {
      const { id, timecreated } = newest ?? { id: 0, timecreated: 0 };
      await database.insertRecord(LAST_SEEN.name, { component, id, timecreated });
    }
  }
}

function compareAge(one: CoreEmulatorItem, other: CoreEmulatorItem): number {
  return one.timecreated - other.timecreated || one.id - other.id;
}
