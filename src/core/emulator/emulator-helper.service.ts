import { Injectable, inject } from '@angular/core';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreConfigProvider } from '@core/services/config.service';

export interface CoreEmulatorItem {
  readonly id: number;
  /** Unix seconds. */
  readonly timecreated: number;
}

/** Does on computers what only phones have. */
@Injectable({ providedIn: 'root' })
export class CoreEmulatorHelperProvider {
  private readonly config = inject(CoreConfigProvider);
  private readonly localNotifications = inject(CoreLocalNotificationsProvider);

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
    const key = `CoreEmulatorHelper#${component}#${siteId}`;
    const items = (await getItems(siteId)).toSorted(compareAge);
    const newest = items.at(-1);
    const [timecreated = -1, id = 0] = JSON.parse(await this.config.get(key, '[]')) as number[];
    const isNew = (item: Item) => compareAge(item, { timecreated, id }) > 0;
    if (timecreated >= 0) {
      for (const item of items.filter(isNew)) {
        const texts = await describe(item);
        const notification = { id: item.id, ...texts, data: { site: siteId } };
        await this.localNotifications.schedule(notification, component, siteId);
      }
    }
    if (timecreated < 0 || (newest && isNew(newest))) {
      await this.config.set(key, JSON.stringify(newest ? [newest.timecreated, newest.id] : [0, 0]));
    }
  }
}

function compareAge(one: CoreEmulatorItem, other: CoreEmulatorItem): number {
  return one.timecreated - other.timecreated || one.id - other.id;
}
