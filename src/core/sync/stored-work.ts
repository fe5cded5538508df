import { CoreError } from '@core/services/error';
import { settleAll } from '@core/services/settle-all';
import { tryToStore } from '@platform/device-error';
import { CoreRoad } from './road';
import { isRefused, isTaken, isWaiting } from './row-state';
import type { CoreOfflineRow } from './rows';
import type { CoreSyncId } from './sync.service';

/** What keeps work on the device: the network costs, the site was not reached yet, or its user has to go on first. */
export type CoreWait = 'wifi' | 'site' | 'user';

const HELD = 'held';
const WAITS: readonly CoreWait[] = ['wifi', 'site', 'user'];

/** What lies on the device leaves item by item, each row after the one before, unless a page holds it. */
export abstract class CoreStoredWork<Row extends object> extends CoreRoad<Row> {
  /** The items whose rows leave just now. */
  private readonly leaving = new Map<string, Promise<boolean>>();

  /** What the user wrote for the item and the site has not taken, or no screen has read since. */
  async getStored(id: CoreSyncId, siteId?: string): Promise<CoreOfflineRow<Row>[]> {
    return (await this.store.find({}, siteId)).filter((row) => this.isOf(id, row));
  }

  /** The items of an activity for which something is stored. */
  async findItems(activityId: CoreSyncId, siteId?: string): Promise<CoreSyncId[]> {
    const rows = await this.store.find({}, siteId);
    const own = rows.filter((row) => String(this.getActivityId(row)) === String(activityId));
    return [...new Set(own.map((row) => this.getSyncId(row)))];
  }

  /** What was typed for the item and not submitted, with its files as a form takes them. */
  async getDrafts(id: CoreSyncId, siteId?: string): Promise<Row[]> {
    const drafts = (await this.store.findDrafts(siteId)).filter((row) => this.isOf(id, row));
    return Promise.all(drafts.map((row) => this.store.readFiles(row)));
  }

  /** Whether something stays here because its user has begun to change it. */
  async isBegun(id: CoreSyncId, siteId?: string): Promise<boolean> {
    const waiting = (await this.getStored(id, siteId)).filter(isWaiting);
    return (await Promise.all(waiting.map((row) => this.isChanging(row, siteId)))).includes(true);
  }

  /** What the item's work waits for. */
  async findWait(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<CoreWait | undefined> {
    const waiting = (await this.getStored(id, siteId)).filter(isWaiting);
    return findFirst(await Promise.all(waiting.map((row) => this.getWait(row, siteId))));
  }

  /** Its user wants the item's work sent now, whatever the network costs. The open pages hear of it. */
  async sendNow(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    const [row] = await this.getStored(id, siteId);
    if (row && (await this.syncStored(id, siteId, true))) {
      this.tell(row, siteId);
    }
  }

  /**
   * What waits for the item, or of the thing that `nameRow` of the store names, stays on the device until the answer is
   * called, and leaves soon then.
   */
  hold(id: CoreSyncId): () => void {
    this.sync.blockOperation(this.component, id, HELD);
    let isHeld = true;
    return () => {
      if (isHeld) {
        isHeld = false;
        this.sync.unblockOperation(this.component, id, HELD);
        this.cron.hurry();
      }
    };
  }

  /**
   * For a form of the thing. What waits of it is sent first, since it may have arrived already; a try that goes on counts.
   * What is left stays on the device until `free` is called.
   */
  open(
    thing: Partial<Row>,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<{ readonly waiting?: CoreOfflineRow<Row>; free(): void }> {
    const isTried = this.isBusy(thing, siteId);
    return this.takeTurn(thing, siteId, async () => {
      await (isTried || this.sendWaiting(thing, siteId).catch(() => undefined));
      const free = this.hold(this.store.nameRow(thing));
      const waiting = await this.findWaiting(thing, siteId);
      if (!waiting) {
        free();
      }
      return { waiting, free };
    });
  }

  /** Sends what waits for any item that no page edits, and tells the open pages. */
  async syncAll(siteId: string, isWanted?: boolean): Promise<void> {
    const waiting = (await this.store.find({}, siteId)).filter((row) => !isRefused(row));
    const items = new Map(waiting.map((row) => [this.getSyncId(row), row]));
    const free = [...items].filter(([id]) => !this.sync.isBlocked(this.component, id));
    await settleAll(
      free.map(async ([id, row]) => {
        if (await this.syncStored(id, siteId, isWanted)) {
          this.tell(row, siteId);
        }
      }),
    );
  }

  /**
   * Sends what waits for the item. Answers whether there was anything that the site took or refused. Whoever asks meanwhile
   * gets the same answer. Fails while a page holds the item.
   *
   * @param isWanted whether its user asks for that: then files wait for no other network
   */
  async syncStored(id: CoreSyncId, siteId = this.sites.getCurrentSiteId(), isWanted = false): Promise<boolean> {
    const name = `${siteId} ${id}`;
    const leaving = this.leaving.get(name);
    if (leaving) {
      const hasLeft = await leaving;
      // It may have left the files here.
      return (isWanted && (await this.syncStored(id, siteId, true))) || hasLeft;
    }
    if (this.sync.isBlocked(this.component, id)) {
      throw new CoreError('local', this.getBlockedText());
    }
    const sending = this.sendStored(id, siteId, isWanted).finally(() => this.leaving.delete(name));
    this.leaving.set(name, sending);
    return sending;
  }

  /** Resolves when no synchronisation of the item is running, whatever the outcome of one that was. */
  async waitForSync(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    const name = `${siteId} ${id}`;
    while (this.leaving.has(name)) {
      await Promise.allSettled([this.leaving.get(name)]);
    }
  }

  protected async sendQueue(row: Row, siteId: string): Promise<boolean> {
    const id = this.getSyncId(row);
    // One that runs has begun before the row was there.
    await this.waitForSync(id, siteId);
    await this.syncStored(id, siteId, true).catch(() => this.cron.hurry());
    const left = await this.store.findRow(row, siteId);
    return !left || isTaken(left);
  }

  protected async getWait(row: Row, siteId: string): Promise<CoreWait> {
    if (this.isHeld(row) || !(await this.mayLeave(row, siteId, true))) {
      return 'user';
    }
    return (await this.mayLeave(row, siteId)) ? 'site' : 'wifi';
  }

  private async sendStored(id: CoreSyncId, siteId: string, isWanted: boolean): Promise<boolean> {
    for (const row of this.isNeverSubmitted ? await this.getDrafts(id, siteId) : []) {
      if (await tryToStore(this.store.keepTyped(row, siteId))) {
        await this.store.endDraft(row, siteId);
      }
    }
    let last: Row | undefined;
    try {
      for (const row of (await this.getStored(id, siteId)).filter((stored) => !isRefused(stored))) {
        if (last && this.pause) {
          await new Promise((resolve) => setTimeout(resolve, this.pause));
        }
        // A form that was left may have been sending it until now.
        const send = async () => {
          const mayCost = isWanted && (await this.mayLeave(row, siteId, true));
          return (await this.sendWaiting(row, siteId, mayCost)) || this.findLeft(row, siteId)?.hasArrived;
        };
        last = (await this.takeTurn(row, siteId, send)) ? row : last;
      }
    } catch (error) {
      // Whoever waits for all of it hears of no more than the failure.
      if (last) {
        this.tell(last, siteId);
      }
      throw error;
    }
    // The user reads it as the last time that both had the same.
    if (this.network.online()) {
      await this.sync.setSyncTime(this.component, id, siteId);
    }
    return last !== undefined;
  }

  private isOf(id: CoreSyncId, row: Row): boolean {
    return String(this.getSyncId(row)) === String(id);
  }
}

/** Of several reasons to wait the one that their user can do most about. */
export function findFirst(waits: readonly (CoreWait | undefined)[]): CoreWait | undefined {
  return WAITS.find((wait) => waits.includes(wait));
}
