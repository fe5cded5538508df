import type { CoreEventName } from '@core/services/events.service';
import { settleAll } from '@core/services/settle-all';
import type { CoreAutoSynced } from '@core/sync/road';
import { type CoreWait, findFirst } from './stored-work';
import type { CoreSyncServiceBase } from './sync-base';
import type { CoreSyncId } from './sync.service';

/** What the page of an activity needs of the service that sends its stored work. */
export type CoreActivitySync = Pick<
  CoreSyncServiceBase<object>,
  'autoSyncedEvent' | 'findWait' | 'getRefused' | 'getStored' | 'isBegun' | 'sendNow' | 'showWarnings' | 'syncStored'
>;

type ItemSync = CoreActivitySync & Pick<CoreSyncServiceBase<object>, 'findItems'>;

/** The same for an activity of which several services send a part each. Its id stands for all of their items. */
export abstract class CoreJoinedSync implements CoreActivitySync {
  readonly autoSyncedEvent: CoreEventName<CoreAutoSynced>;

  protected constructor(private readonly services: readonly ItemSync[]) {
    this.autoSyncedEvent = services[0].autoSyncedEvent;
  }

  async getStored(id: CoreSyncId, siteId?: string) {
    const items = await this.findItems(id, siteId);
    return (await Promise.all(items.map(([service, item]) => service.getStored(item, siteId)))).flat();
  }

  async getRefused(id: CoreSyncId, siteId?: string) {
    const items = await this.findItems(id, siteId);
    return (await Promise.all(items.map(([service, item]) => service.getRefused(item, siteId)))).flat();
  }

  async isBegun(id: CoreSyncId, siteId?: string): Promise<boolean> {
    const items = await this.findItems(id, siteId);
    return (await Promise.all(items.map(([service, item]) => service.isBegun(item, siteId)))).includes(true);
  }

  async findWait(id: CoreSyncId, siteId?: string): Promise<CoreWait | undefined> {
    const items = await this.findItems(id, siteId);
    return findFirst(await Promise.all(items.map(([service, item]) => service.findWait(item, siteId))));
  }

  async sendNow(id: CoreSyncId, siteId?: string): Promise<void> {
    await settleAll((await this.findItems(id, siteId)).map(([service, item]) => service.sendNow(item, siteId)));
  }

  async syncStored(id: CoreSyncId, siteId?: string, isWanted?: boolean): Promise<boolean> {
    const items = await this.findItems(id, siteId);
    const sent = items.map(([service, item]) => service.syncStored(item, siteId, isWanted));
    await settleAll(sent);
    return (await Promise.all(sent)).includes(true);
  }

  /** All of them keep what there is to tell under the activity. */
  showWarnings(id: CoreSyncId, siteId?: string): Promise<void> {
    return this.services[0].showWarnings(id, siteId);
  }

  private async findItems(id: CoreSyncId, siteId?: string) {
    const found = this.services.map(async (service) =>
      (await service.findItems(id, siteId)).map((item) => [service, item] as const),
    );
    return (await Promise.all(found)).flat();
  }
}
