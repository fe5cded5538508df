import { inject } from '@angular/core';
import { CoreError, type CoreErrorKind } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { settleAll } from '@core/services/settle-all';
import { CoreCronDelegate } from './cron-delegate.service';
import type { CoreOfflineRow, CoreOfflineStore } from './offline-store';
import { CoreSyncServiceBase } from './sync-base';
import type { CoreSyncId } from './sync.service';

/** Data of the event after stored work has left by itself. */
export interface CoreAutoSynced {
  readonly id: CoreSyncId;
}

/** After these the site may still take the work. */
const MAY_WAIT: readonly CoreErrorKind[] = ['unreachable', 'maintenance', 'session', 'policy', 'notoffered'];
const SUBMITTING = 'submit';

/**
 * The road of what a user writes: to the site at once or, when it is not reached, to the device and to the site as soon
 * as it is. A feature says how one row is sent, to which item it belongs, and what the user calls that:
 *
 *     export class AddonModChoiceSyncProvider extends CoreOfflineSync<AddonModChoiceOfflineResponses> {
 *       static readonly AUTO_SYNCED = 'addon_mod_choice_autom_synced';
 *
 *       constructor() {
 *         const store = inject(AddonModChoiceOfflineProvider);
 *         super('AddonModChoiceSyncProvider', 'core.mod_choice', AddonModChoiceSyncProvider.AUTO_SYNCED, store);
 *       }
 *
 *       override getSyncId({ choiceid, userid }) { … }
 *       protected override getName({ name }) { … }
 *       protected override send(row, siteId, callid) { … }
 *     }
 *
 * and names its table in `unsentWork` of its record.
 */
export abstract class CoreOfflineSync<Row extends object> extends CoreSyncServiceBase {
  private readonly events = inject(CoreEventsProvider);
  private readonly cron = inject(CoreCronDelegate);

  protected constructor(
    component: string,
    nameKey: string,
    readonly autoSyncedEvent: string,
    private readonly store: CoreOfflineStore<Row>,
  ) {
    super(component, nameKey);
  }

  /** The item to which the row belongs. The rows of an item leave one after the other. */
  abstract getSyncId(row: Row): CoreSyncId;

  /**
   * Every call of it that changes something carries `callid`, or an id made from it: the site may have done the work
   * already, and only its answer was lost.
   */
  protected abstract send(row: Row, siteId: string, callid: string): Promise<unknown>;

  /** What the user calls the item, for the warning when the site refuses the row. */
  protected abstract getName(row: Row): string;

  /** What the user wrote, for the same warning: typed, or from an editor. */
  protected getText(row: Row): string;
  protected getText(): string {
    return '';
  }

  /**
   * Answers whether the site has it. It takes the place of a stored row with the same key. Fails when the site refuses
   * it, and keeps nothing then.
   */
  async submit(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<boolean> {
    const id = this.getSyncId(row);
    const callid = crypto.randomUUID();
    await this.waitForSync(id, siteId);
    this.sync.blockOperation(this.component, id, SUBMITTING);
    try {
      return await this.sendOrKeep({ ...row, callid }, siteId);
    } finally {
      this.sync.unblockOperation(this.component, id, SUBMITTING);
    }
  }

  /** What waits for the item. */
  async getStored(id: CoreSyncId, siteId?: string): Promise<CoreOfflineRow<Row>[]> {
    return (await this.store.find({}, siteId)).filter((row) => String(this.getSyncId(row)) === String(id));
  }

  /** Sends what waits for the item. Answers whether there was anything that the site took or refused. */
  syncStored(id: CoreSyncId, siteId?: string): Promise<boolean> {
    return this.syncItem(id, (site) => this.sendStored(id, site), siteId);
  }

  /** Sends what waits for any item that no page edits, and tells the open pages. */
  async syncAll(siteId: string): Promise<void> {
    const ids = new Set((await this.store.find({}, siteId)).map((row) => this.getSyncId(row)));
    const free = [...ids].filter((id) => !this.sync.isBlocked(this.component, id));
    await settleAll(
      free.map(async (id) => {
        if (await this.syncStored(id, siteId)) {
          this.events.trigger(this.autoSyncedEvent, { id } satisfies CoreAutoSynced, siteId);
        }
      }),
    );
  }

  private async sendOrKeep(row: CoreOfflineRow<Row>, siteId: string): Promise<boolean> {
    try {
      await this.send(row, siteId, row.callid);
    } catch (error) {
      if (!(error instanceof CoreError && MAY_WAIT.includes(error.kind))) {
        throw error;
      }
      await this.store.save(row, siteId);
      this.cron.hurry();
      return false;
    }
    // An older one would take its place later.
    await this.store.delete(row, siteId).catch((error) => this.logger.error('Sent work could not be deleted', error));
    return true;
  }

  private async sendStored(id: CoreSyncId, siteId: string): Promise<boolean> {
    const rows = await this.getStored(id, siteId);
    for (const row of rows) {
      try {
        await this.send(row, siteId, row.callid);
      } catch (error) {
        if (!(error instanceof CoreError && error.kind === 'refused')) {
          throw error;
        }
        await this.keepWarning(id, this.getDeletedWarning(this.getName(row), error), this.getText(row), siteId);
      }
      await this.store.delete(row, siteId);
    }
    return rows.length > 0;
  }
}
