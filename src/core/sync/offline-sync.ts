import { inject } from '@angular/core';
import { CoreError, type CoreErrorKind } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { settleAll } from '@core/services/settle-all';
import { CoreCronDelegate } from './cron-delegate.service';
import type { CoreOfflineRow, CoreOfflineStore } from './offline-store';
import { CoreSyncServiceBase } from './sync-base';
import type { CoreSyncId } from './sync.service';
import { type CoreRowFiles, CoreUnsentFiles } from './unsent-files.service';

/** Data of the event after stored work has left by itself. */
export interface CoreAutoSynced {
  readonly id: CoreSyncId;
}

/** What becomes of a list of files. Each list of a row that has several needs a name, made from ids. */
export type CoreFilesStep = (files: CoreRowFiles, list?: string) => Promise<CoreRowFiles>;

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
 * and names its table in `unsentWork` of its record. Work with files also says where they wait on the device, and which
 * field of a row holds them. A form puts its list there, and `send` finds the id of a draft area instead:
 *
 *       protected override getFolder({ postid }) { return `mod_forum/reply-${postid}`; }
 *       protected override async withFiles(row, step) { return { ...row, files: await step(row.files) }; }
 */
export abstract class CoreOfflineSync<Row extends object> extends CoreSyncServiceBase {
  protected readonly cron = inject(CoreCronDelegate);
  private readonly events = inject(CoreEventsProvider);
  private readonly files = inject(CoreUnsentFiles);

  /**
   * Whether a row makes something new on the site. A changed row then keeps the id of the one that waited, which the site
   * may have already, so that there are never two.
   */
  protected readonly makesNew: boolean = false;

  /** Milliseconds between two rows of an item that leave one after the other. */
  protected readonly pause: number = 0;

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
  protected abstract getName(row: Row, siteId: string): string | Promise<string>;

  /** What the user wrote, for the same warning: typed, or from an editor. */
  protected getText(row: Row): string;
  protected getText(): string {
    return '';
  }

  /** The item whose page tells the user what the site refused. */
  protected getWarningId(row: Row): CoreSyncId {
    return this.getSyncId(row);
  }

  /** What the event of stored work that has left tells besides the item. */
  protected getEventData(row: Row): object;
  protected getEventData(): object {
    return {};
  }

  /**
   * Why a stored row has to wait, told to the user: the site has something newer, for instance. A row that the user
   * sends goes in any case.
   */
  protected findObstacle(row: Row, siteId: string): Promise<string | undefined>;
  protected async findObstacle(): Promise<string | undefined> {
    return undefined;
  }

  /** Where the files of the row wait, named by ids. */
  protected getFolder?(row: Row): string;

  /** The row with what `step` makes of its files. */
  protected withFiles(row: Row, step: CoreFilesStep): Promise<Row>;
  protected async withFiles(row: Row): Promise<Row> {
    return row;
  }

  /**
   * Answers whether the site has it. It takes the place of a stored row with the same key. Fails when the site refuses
   * it, and keeps nothing then.
   *
   * @param mayWait false for a row that cannot be kept on the device: without the site it fails
   */
  async submit(row: Row, siteId = this.sites.getCurrentSiteId(), mayWait = true): Promise<boolean> {
    const id = this.getSyncId(row);
    await this.waitForSync(id, siteId);
    this.sync.blockOperation(this.component, id, SUBMITTING);
    try {
      const waiting = this.makesNew ? await this.store.findSame(row, siteId) : undefined;
      const called = { ...row, callid: waiting?.callid ?? crypto.randomUUID() };
      return await this.sendOrKeep(called, siteId, mayWait, waiting);
    } finally {
      this.sync.unblockOperation(this.component, id, SUBMITTING);
    }
  }

  /** Leaves the row on the device, for whoever knows already that the site is not reached. */
  async postpone(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.keep({ ...row, callid: crypto.randomUUID() }, siteId);
    this.cron.hurry();
  }

  /** Deletes stored work, with its files. */
  async discard(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.store.delete(row, siteId);
    if (this.getFolder) {
      await this.files.delete(this.getFolder(row), siteId);
    }
  }

  /** The stored row with its files as a form takes them. */
  readFiles(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<Row> {
    return this.takeFiles(row, (files, folder) => this.files.read(files, folder, siteId));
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
    const items = new Map((await this.store.find({}, siteId)).map((row) => [this.getSyncId(row), row]));
    const free = [...items].filter(([id]) => !this.sync.isBlocked(this.component, id));
    await settleAll(
      free.map(async ([id, row]) => {
        if (await this.syncStored(id, siteId)) {
          const data: CoreAutoSynced = { ...this.getEventData(row), id };
          this.events.trigger(this.autoSyncedEvent, data, siteId);
        }
      }),
    );
  }

  /** `waiting` is the stored row whose id this one has. */
  private async sendOrKeep(
    row: CoreOfflineRow<Row>,
    siteId: string,
    mayWait: boolean,
    waiting?: CoreOfflineRow<Row>,
  ): Promise<boolean> {
    try {
      await this.sendRow(row, siteId);
    } catch (error) {
      if (!(mayWait && error instanceof CoreError && MAY_WAIT.includes(error.kind))) {
        // The site would say the same of every call with this id.
        await (waiting && this.store.save({ ...waiting, callid: crypto.randomUUID() }, siteId));
        throw error;
      }
      await this.keep(row, siteId);
      this.cron.hurry();
      return false;
    }
    // An older one would take its place later.
    await this.discard(row, siteId).catch((error) => this.logger.error('Sent work could not be deleted', error));
    return true;
  }

  private async sendStored(id: CoreSyncId, siteId: string): Promise<boolean> {
    let hasLeft = false;
    for (const row of await this.getStored(id, siteId)) {
      if (hasLeft && this.pause) {
        await new Promise((resolve) => setTimeout(resolve, this.pause));
      }
      const obstacle = await this.findObstacle(row, siteId);
      if (obstacle) {
        await this.keepWarning(this.getWarningId(row), obstacle, '', siteId);
        continue;
      }
      try {
        await this.sendRow(row, siteId);
      } catch (error) {
        if (!(error instanceof CoreError && error.kind === 'refused')) {
          throw error;
        }
        const warning = this.getDeletedWarning(await this.getName(row, siteId), error);
        await this.keepWarning(this.getWarningId(row), warning, this.getText(row), siteId);
      }
      await this.discard(row, siteId);
      hasLeft = true;
    }
    return hasLeft;
  }

  private async sendRow({ callid, ...row }: CoreOfflineRow<Row>, siteId: string): Promise<void> {
    const upload = (files: CoreRowFiles, folder: string) => this.files.upload(files, folder, siteId);
    await this.send(await this.takeFiles(row as unknown as Row, upload), siteId, callid);
    const { courseid } = row as { courseid?: number };
    this.events.trigger(CoreEventsProvider.WORK_SENT, { courseid }, siteId);
  }

  private async keep({ callid, ...row }: CoreOfflineRow<Row>, siteId: string): Promise<void> {
    const keep = (files: CoreRowFiles, folder: string) => this.files.keep(files, folder, siteId);
    await this.store.save({ ...(await this.takeFiles(row as unknown as Row, keep)), callid }, siteId);
  }

  private takeFiles(row: Row, step: (files: CoreRowFiles, folder: string) => Promise<CoreRowFiles>): Promise<Row> {
    return this.withFiles(row, (files, list) => step(files, [this.getFolder!(row), list].filter(Boolean).join('/')));
  }
}
