import { inject } from '@angular/core';
import type { CoreUploadOptions } from '@core/fileuploader/fileuploader.records';
import type { CorePagePlace } from '@core/navigation/nav-controller';
import type { CorePage } from '@core/navigation/page';
import { CoreError, type CoreErrorKind } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { settleAll } from '@core/services/settle-all';
import { tryToStore } from '@platform/device-error';
import { Network } from '@platform/network';
import { CoreCronDelegate } from './cron-delegate.service';
import type { CoreOfflineRow, CoreOfflineStore, CoreRowAnswer } from './offline-store';
import { CoreStoredDrafts } from './stored-drafts.service';
import { CoreSyncServiceBase } from './sync-base';
import type { CoreSyncId } from './sync.service';
import { type CoreRowFiles, CoreUnsentFiles } from './unsent-files.service';

/** Data of the event after stored work has left by itself. */
export interface CoreAutoSynced {
  readonly id: CoreSyncId;
}

/** What becomes of a list of files. Each list of a row that has several needs a name, made from ids. */
export type CoreFilesStep = (files: CoreRowFiles, list?: string) => Promise<CoreRowFiles>;

/** What the user wrote, as people see it. */
export interface CoreWords {
  /** HTML. */
  readonly text?: string;
  readonly files?: readonly CoreFileEntry[];
}

/** Work that the site does not have. */
export interface CoreUnsentItem extends CoreWords {
  /** What the user calls the item to which it belongs. */
  readonly name: string;
  /** The page in which it is being written. It would go on with what is discarded elsewhere. */
  readonly openForm?: CorePage;
  discard(): Promise<void>;
}

/** Work that the site did not take. It waits for its user. */
export interface CoreRefusedWork extends CoreWords {
  readonly key: string;
  /** In the words of the site. */
  readonly reason: string;
  /** The site has something newer, which the user had not seen. */
  readonly isReplaced: boolean;
  /** The page in which the user can change it. */
  readonly form?: CorePagePlace;
  /** Takes the place of what the site has now. */
  sendAgain(): Promise<void>;
  discard(): Promise<void>;
}

export interface CoreSubmitOptions {
  /** False for a row that means nothing later: without the site it fails. */
  readonly mayWait?: boolean;
  /** It was made in a form: it takes the place of the draft there, and is one again when the site refuses it. */
  readonly isTyped?: boolean;
  /** For whoever watches the upload of its files. A row whose upload is stopped is gone. */
  readonly upload?: CoreUploadOptions;
}

/** After these the site may still take the work. */
const MAY_WAIT: readonly CoreErrorKind[] = ['unreachable', 'maintenance', 'session', 'policy', 'notoffered'];
/** The site has something newer. The item shows both, and the work waits until the user has chosen. */
const NEWER = 'changed';
/** The site has it from an earlier call, as it was then. */
const ARRIVED = 'alreadydone';
/** There is no such item any more. */
const GONE = 'notfound';
/** After these the site takes no part of the same thing any more. */
const ENDED = ['exists', 'finished', GONE, 'notopen', 'timeover'];
const HELD = 'held';
const WAITS = 'core.datastoredoffline';
/** The end of a `callid`. */
const CONTENT = /\.[\w-]+$/;

/**
 * The road of what a user writes: to the device, and from there to the site, at once or as soon as it is reached. The row
 * stays until the site has taken it and the screens know. One that the site refuses stays, too, with the reason, until the
 * user sends it again or discards it. A feature says how one row is sent, how the screens read the item to which it
 * belongs, and what the user calls that:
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
 *       protected override read(row, siteId) { … }
 *     }
 *
 * and names its table in `unsentWork` of its record. Work with files also says which field of a row holds them. A form
 * puts its list there, and `send` finds the id of a draft area instead:
 *
 *       protected override async withFiles(row, step) { return { ...row, files: await step(row.files) }; }
 *
 * Where others may write too, the store names the field of a row that holds what the user had seen (`seen`). Its call
 * carries that as `known`, so that the site can refuse it as "changed".
 */
export abstract class CoreOfflineSync<Row extends object> extends CoreSyncServiceBase {
  protected readonly cron = inject(CoreCronDelegate);
  private readonly drafts = inject(CoreStoredDrafts);
  private readonly events = inject(CoreEventsProvider);
  private readonly files = inject(CoreUnsentFiles);
  private readonly network = inject(Network);
  /** The last of the works that go on with each thing, one after the other. */
  private readonly turns = new Map<string, Promise<unknown>>();
  /** What the site has taken during these. */
  private readonly sent = new Map<string, CoreOfflineRow<Row>>();
  /** Rows that wait for their turn. */
  private readonly submitted = new Set<Row>();
  /** The last try of what may not wait, until the site takes it: it may have it already. */
  private readonly tries = new Map<string, CoreOfflineRow<Row>>();
  /** The version of an item that own work has made, by the name of drafts over the version before. */
  private readonly versions = new Map<string, number>();

  /** Milliseconds between two rows of an item that leave one after the other. */
  protected readonly pause: number = 0;
  /**
   * True where no row may overtake another, as in a conversation. One that the site refuses stays in its place then. They
   * are submitted as soon as they are typed.
   */
  protected readonly isQueue: boolean = false;
  /**
   * Whether nobody submits it: what is typed waits for the site from the first key on. So does what was typed in the
   * last moment before the app ended.
   */
  protected readonly isNeverSubmitted: boolean = false;
  /** Whether `read` is only for those who have decided to replace something newer, since it locks it or asks anew. */
  protected readonly readsLate: boolean = false;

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
   * already, and only its answer was lost. Answers what the user has seen of the item then, if the store asks for that.
   */
  protected abstract send(row: Row, siteId: string, callid: string): Promise<unknown>;

  /**
   * Reads what the screens read of the item: until that is new, they show the row over an older answer. Answers what there
   * is to see, if the store asks for that.
   */
  protected read?(row: Row, siteId: string): Promise<unknown>;

  /**
   * For rows that replace what others may have changed: what there is to see of the item, if it says the same as the row.
   * The same words from another device, or from others, are nothing newer.
   */
  protected findSame?(row: Row, siteId: string, callid: string): Promise<unknown>;

  /** Translation key of what the user hears once the site has the row. One in a queue shows in its place instead. */
  protected getWord(row: Row): string;
  protected getWord(): string {
    return 'core.saved';
  }

  /** What the user calls the item, for the warning when the site refuses the row. */
  protected abstract getName(row: Row, siteId: string): string | Promise<string>;

  /** What the user wrote, to be shown beside the reason when the site refuses it. */
  describe(row: Row): CoreWords;
  describe(): CoreWords {
    return {};
  }

  /** Whether the site takes the row for good: a change of it that was begun comes first then. */
  protected isFinal(row: Row): boolean;
  protected isFinal(): boolean {
    return !this.store.seen;
  }

  /** Whether the row can stand beside a newer version. Whoever deletes the item has written none. */
  protected isVersion(row: Row): boolean;
  protected isVersion(): boolean {
    return true;
  }

  /**
   * For a row that is a part of something, such as a page of a form: names the whole. Once that is over its user decides
   * about all parts at once.
   */
  protected getWhole?(row: Row): CoreSyncId;

  /** For a row whose parts have calls of their own: what the site refused of them is asked anew. */
  protected renewCalls?(row: Row, siteId: string): Promise<void>;

  /** Whether its user would miss the row, were it lost. */
  protected isMissed(row: Row): boolean;
  protected isMissed(): boolean {
    return true;
  }

  /** The page in which the user changes the row, unless its item is that page. */
  protected getForm?(row: Row): CorePagePlace | undefined;

  /** The thing that a form of the row has opened. It may have more rows than one. */
  protected getOpened(row: Row): Partial<Row> {
    return row;
  }

  findForm(row: Row): CorePagePlace | undefined {
    return this.getForm?.(row);
  }

  /** The usual warning after the site has refused a row, as HTML; so is `name`, that of the item. */
  protected getWarning(name: string, { error }: CoreError): string {
    return this.lang.instant('core.workrefused', { name, error });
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

  /** Where earlier versions kept the files of the row. */
  protected getFolder?(row: Row): string;

  /** The row with what `step` makes of its files. */
  protected withFiles(row: Row, step: CoreFilesStep): Promise<Row>;
  protected async withFiles(row: Row): Promise<Row> {
    return row;
  }

  /**
   * Answers whether the site has it; else it waits on the device. It takes the place of a stored row with the same key.
   * Fails when the site refuses it, unless rows queue up: then what was stored before is there again.
   */
  async submit(row: Row, siteId = this.sites.getCurrentSiteId(), options: CoreSubmitOptions = {}): Promise<boolean> {
    if (this.isQueue && (await this.queueUp(row, siteId))) {
      return this.sendQueue(row, siteId);
    }
    this.submitted.add(row);
    const take = async () => {
      this.submitted.delete(row);
      return row;
    };
    return this.act(row, take, siteId, options);
  }

  /**
   * The same for a tap that acts on what is there. `make` is asked once nothing of the thing is on its way any more, and
   * gets what waits of it. Without a row there is nothing to do.
   */
  act(
    thing: Partial<Row>,
    make: (waiting?: CoreOfflineRow<Row>) => Promise<Row | undefined>,
    siteId = this.sites.getCurrentSiteId(),
    options: CoreSubmitOptions = {},
  ): Promise<boolean> {
    return this.takeTurn(thing, siteId, async () => {
      const earlier = await this.store.findSame(thing, siteId);
      const row = await make(await this.findWaiting(thing, siteId));
      if (!row) {
        return true;
      }
      // Whoever has not seen yet that the row before has arrived writes the same thing.
      const name = this.nameTurn(thing, siteId);
      const named = this.nameCall(this.follow(row, siteId), earlier ?? this.sent.get(name) ?? this.tries.get(name));
      const hasLeft = await this.sendOrKeep(named, earlier, siteId, options);
      await (earlier && this.deleteFiles(earlier, siteId));
      return hasLeft;
    });
  }

  /**
   * What waits for the item, or of the thing that `nameRow` names, stays on the device until the answer is called, and
   * leaves soon then.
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
   * For a form of the thing. What waits of it is sent first, since it may have arrived already. What is left stays on the
   * device until `free` is called.
   */
  open(
    thing: Partial<Row>,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<{ readonly waiting?: CoreOfflineRow<Row>; free(): void }> {
    return this.takeTurn(thing, siteId, async () => {
      await this.sendWaiting(thing, siteId).catch(() => undefined);
      const free = this.hold(this.nameRow(thing));
      const waiting = await this.findWaiting(thing, siteId);
      if (!waiting) {
        free();
      }
      return { waiting, free };
    });
  }

  /** From now on the row waits, whatever becomes of the app. For what no form keeps until it is submitted. */
  async keepWaiting(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.keep(this.nameCall(row, await this.store.findSame(row, siteId)), siteId, true);
  }

  /** Leaves the row on the device, for whoever knows already that the site is not reached. */
  async postpone(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.keepWaiting(row, siteId);
    this.say(WAITS, siteId);
    this.cron.hurry();
  }

  /** Keeps work that the site refused after its form was left. The item shows it with the reason. */
  async keepRefused(row: Row, error: CoreError, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.keep({ ...this.nameCall(row), answer: this.readAnswer(error) }, siteId, true);
  }

  /**
   * The same for what was typed in a form that cannot open again, since its item is gone. `item` holds the fields that name
   * it. What stands in another page than `page` stays there. Answers whether there was anything.
   */
  async refuseDrafts(item: Partial<Row>, error: unknown, page: CorePage, siteId: string): Promise<boolean> {
    const isGone = hasCode(error, GONE);
    const names = Object.keys(item) as (keyof Row)[];
    const drafts = isGone ? await this.drafts.find(this.store.draftsName, siteId) : [];
    const typed = drafts
      .map((draft) => JSON.parse(draft) as Row)
      .filter((row) => names.every((name) => row[name] === item[name]))
      .filter((row) => [undefined, page].includes(this.findOpenForm(row, siteId)));
    // Of several versions the last one.
    const rows = new Map(typed.map((row) => [this.nameRow(row), row]));
    for (const row of rows.values()) {
      await this.keepRefused(row, error as CoreError, siteId);
      this.tell(row, siteId);
    }
    return rows.size > 0;
  }

  /** Keeps what stands in a form: the row as it would be submitted now. It ends with the row that is made of it. */
  async keepDraft(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    const latest = this.follow(row, siteId);
    await this.drafts.save(this.store.nameDraft(latest), JSON.stringify(latest), siteId);
  }

  /** The same for a page that ends. */
  keepDraftAtEnd(row: Row, siteId: string): void {
    const latest = this.follow(row, siteId);
    this.drafts.saveAtEnd(this.store.nameDraft(latest), JSON.stringify(latest), siteId);
  }

  /** What was typed for the item and not submitted, with its files as a form takes them. */
  async getDrafts(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<Row[]> {
    const drafts = (await this.drafts.find(this.store.draftsName, siteId)).map((draft) => JSON.parse(draft) as Row);
    return Promise.all(drafts.filter((row) => this.isOf(id, row)).map((row) => this.readFiles(row, siteId)));
  }

  async endDraft(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.drafts.delete(this.nameDraft(row, siteId), siteId);
    await this.deleteFiles(row, siteId);
  }

  /** The same for its user, who hears when a try may have arrived that could not wait. */
  async withdrawDraft(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.endDraft(row, siteId);
    this.tellTried(this.tries.get(this.nameTurn(row, siteId)), siteId);
  }

  /** Deletes stored work, with its files. */
  async discard(row: Row, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.store.delete(row, siteId);
    await this.deleteFiles(row, siteId);
  }

  /** The same for its user, who hears when it was too late, or may have been: what is on its way may arrive. */
  withdraw(
    row: Row & Partial<CoreOfflineRow<Row>>,
    siteId = this.sites.getCurrentSiteId(),
    discard = () => this.discard(row, siteId),
  ): Promise<void> {
    return this.takeTurn(row, siteId, async () => {
      const stored = await this.store.findSame(row, siteId);
      if (stored && !isTaken(stored)) {
        await (stored.callid === (row.callid ?? stored.callid) && this.endRow(stored, discard, siteId));
      } else if (this.sent.has(this.nameTurn(row, siteId))) {
        this.say('core.contenteditingsynced', siteId);
      }
    });
  }

  /** The stored row with its files as a form takes them. */
  readFiles<Stored extends Row>(row: Stored, siteId = this.sites.getCurrentSiteId()): Promise<Stored> {
    return this.takeFiles(row, (files, folder) => this.files.read(files, folder, siteId));
  }

  /** What the user wrote for the item and the site has not taken, or no screen has read since. */
  async getStored(id: CoreSyncId, siteId?: string): Promise<CoreOfflineRow<Row>[]> {
    return (await this.store.find({}, siteId)).filter((row) => this.isOf(id, row));
  }

  /**
   * The stored row of a thing, which the fields of its key name, with its files as a form takes them. What the site has
   * taken counts where it can be changed.
   */
  async findWaiting(thing: Partial<Row>, siteId?: string): Promise<CoreOfflineRow<Row> | undefined> {
    const row = await this.store.findSame(thing, siteId);
    const isThere = row && (!isTaken(row) || this.store.seen);
    return isThere ? this.readFiles(row, siteId) : undefined;
  }

  /** Whether something stays here because its user has begun to change it. */
  async isBegun(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<boolean> {
    const waiting = (await this.getStored(id, siteId)).filter(isWaiting);
    return (await Promise.all(waiting.map((row) => this.isChanging(row, siteId)))).includes(true);
  }

  /** What the site has refused of it. */
  async getRefused(id: CoreSyncId, siteId = this.sites.getCurrentSiteId()): Promise<CoreRefusedWork[]> {
    const refused = (await this.getStored(id, siteId)).filter(isRefused);
    return Promise.all(
      this.joinParts(refused).map(async (parts) => {
        const row = parts.find(hasEnded) ?? parts[0];
        // The version that stands beside it, however long its user takes to choose.
        const newer = isReplaced(row) && !this.readsLate ? this.read!(row, siteId) : undefined;
        newer?.catch(() => undefined);
        return {
          ...(await this.offer(parts, siteId)),
          key: this.store.nameRow(row),
          reason: row.answer!.error!,
          isReplaced: isReplaced(row) && this.isVersion(row),
          form: this.findForm(row),
          sendAgain: () => this.sendAgain(parts, siteId, newer),
        };
      }),
    );
  }

  /** All that the site has not taken, stored or only typed, whether its item is still there or not. */
  async getUnsent(siteId: string): Promise<CoreUnsentItem[]> {
    const rows = (await this.store.find({}, siteId)).filter((row) => !isTaken(row) && this.isMissed(row));
    const drafts = (await this.drafts.find(this.store.draftsName, siteId)).map((draft) => JSON.parse(draft) as Row);
    const list = async (parts: readonly Row[], end?: () => Promise<void>): Promise<CoreUnsentItem> => {
      const [row] = parts;
      const { discard, ...words } = await this.offer(parts, siteId);
      const name = await this.getName(row, siteId);
      const openForm = this.findOpenForm(row, siteId);
      // The pages of its item may be open under another tab.
      return { ...words, name, openForm, discard: () => (end ?? discard)().then(() => this.tell(row, siteId)) };
    };
    return Promise.all([
      ...this.joinParts(rows).map((parts) => list(parts)),
      ...drafts.map((row) => list([row], () => this.endDraft(row, siteId))),
    ]);
  }

  /** The same text for rows that take each other's place. */
  nameRow(row: Partial<Row>): string {
    return this.store.nameRow(row);
  }

  /** The same text for what was typed over the same version of the item. That of own work is none of its own. */
  nameDraft(row: Partial<Row>, siteId = this.sites.getCurrentSiteId()): string {
    return this.store.nameDraft(this.follow(row, siteId));
  }

  /** The row as if its user had seen what `other` has seen. */
  rebase(row: Row, other: Row): Row {
    const { seen } = this.store;
    return seen ? { ...row, [seen]: other[seen] } : row;
  }

  /** Whether the draft says what its item does, whatever version it was typed over. */
  saysSame(draft: Row, original: Row): boolean {
    return this.store.isSame(this.rebase(draft, original), original);
  }

  /** Sends what waits for the item. Answers whether there was anything that the site took or refused. */
  syncStored(id: CoreSyncId, siteId?: string): Promise<boolean> {
    return this.syncItem(id, (site) => this.sendStored(id, site), siteId);
  }

  /** Sends what waits for any item that no page edits, and tells the open pages. */
  async syncAll(siteId: string): Promise<void> {
    const waiting = (await this.store.find({}, siteId)).filter((row) => !isRefused(row));
    const items = new Map(waiting.map((row) => [this.getSyncId(row), row]));
    const free = [...items].filter(([id]) => !this.sync.isBlocked(this.component, id));
    await settleAll(
      free.map(async ([id, row]) => {
        if (await this.syncStored(id, siteId)) {
          this.tell(row, siteId);
        }
      }),
    );
  }

  /**
   * For what is stored beside its row. From a full device it can still be sent, but not wait there: without the site this
   * fails as `storing` did.
   */
  async sendAnyway<Result>(storing: Promise<unknown>, send: () => Promise<Result>): Promise<Result> {
    try {
      return await send();
    } catch (error) {
      await (CoreError.isRefusal(error) || storing);
      throw error;
    }
  }

  private findOpenForm(row: Row, siteId: string): CorePage | undefined {
    return this.sync.forms.get(`${siteId} ${this.nameRow(this.getOpened(row))}`);
  }

  private async endRow(row: CoreOfflineRow<Row>, discard: () => Promise<void>, siteId: string): Promise<void> {
    await discard();
    // What is to be deleted there stays until that is done.
    if (!(await this.store.findSame(row, siteId))) {
      this.tellTried(row, siteId);
    }
  }

  private tellTried(row: CoreOfflineRow<Row> | undefined, siteId: string): void {
    if (row?.tried && isWaiting(row)) {
      this.say('core.discardedhere', siteId);
    }
  }

  /** Answers false on a full device, from which it can still be sent. */
  private queueUp(row: Row, siteId: string): Promise<boolean> {
    return this.keep(this.nameCall(row), siteId, true).then(
      () => true,
      () => false,
    );
  }

  private async sendQueue(row: Row, siteId: string): Promise<boolean> {
    const id = this.getSyncId(row);
    // One that runs has begun before the row was there.
    await this.waitForSync(id, siteId);
    await this.syncStored(id, siteId).catch(() => this.cron.hurry());
    const left = await this.store.findSame(row, siteId);
    return !left || isTaken(left);
  }

  private async sendOrKeep(
    row: CoreOfflineRow<Row>,
    earlier: CoreOfflineRow<Row> | undefined,
    siteId: string,
    { mayWait = true, isTyped = false, upload }: CoreSubmitOptions,
  ): Promise<boolean> {
    const keeping = this.keep(row, siteId, isTyped);
    try {
      // On a full device it can still be sent.
      await Promise.allSettled([keeping]);
      await this.sendRow(row, siteId, upload);
    } catch (error) {
      const { kind, errorcode } = error instanceof CoreError ? error : new CoreError('local', '');
      if (mayWait && (MAY_WAIT.includes(kind) || errorcode === NEWER)) {
        await keeping;
        if (errorcode === NEWER) {
          await this.refuse(row, error as CoreError, siteId);
        } else {
          this.say(WAITS, siteId);
        }
        this.cron.hurry();
        return false;
      }
      if (!mayWait) {
        const answer = kind === 'refused' ? this.readAnswer(error as CoreError) : null;
        const { tried } = (await this.store.findSame(row, siteId).catch(() => undefined)) ?? row;
        this.tries.set(this.nameTurn(row, siteId), { ...row, answer, tried });
      }
      const stillWaiting = errorcode === ARRIVED ? undefined : earlier;
      await (isTyped ? this.store.turnIntoDraft(row, stillWaiting, siteId) : this.putBack(row, stillWaiting, siteId));
      if (errorcode === ARRIVED) {
        await this.readAnew(row, siteId).catch(() => undefined);
        this.tell(row, siteId);
      }
      throw error;
    }
    // It is there, whatever becomes of the reading.
    await this.finish(row, siteId).catch(() => this.cron.hurry());
    this.say(this.getWord(row), siteId);
    return true;
  }

  /** Another account hears nothing of it. */
  private say(key: string, siteId: string): void {
    if (siteId === this.sites.getCurrentSiteId()) {
      this.domUtils.showToast(key, true);
    }
  }

  private putBack(row: Row, earlier: CoreOfflineRow<Row> | undefined, siteId: string): Promise<void> {
    return earlier ? this.store.save(earlier, siteId) : this.store.delete(row, siteId);
  }

  private async sendStored(id: CoreSyncId, siteId: string): Promise<boolean> {
    for (const row of this.isNeverSubmitted ? await this.getDrafts(id, siteId) : []) {
      if (await tryToStore(this.keepDraft(row, siteId))) {
        await this.endDraft(row, siteId);
      }
    }
    let left: Row | undefined;
    try {
      for (const row of (await this.getStored(id, siteId)).filter((stored) => !isRefused(stored))) {
        if (left && this.pause) {
          await new Promise((resolve) => setTimeout(resolve, this.pause));
        }
        // A form that was left may have been sending it until now.
        const send = async () => (await this.sendWaiting(row, siteId)) || this.sent.has(this.nameTurn(row, siteId));
        left = (await this.takeTurn(row, siteId, send)) ? row : left;
      }
    } catch (error) {
      // Whoever waits for all of it hears of no more than the failure.
      if (left) {
        this.tell(left, siteId);
      }
      throw error;
    }
    return left !== undefined;
  }

  /** Sends what waits of the thing, unless a page holds it. Answers whether the site took or refused it. */
  private async sendWaiting(thing: Partial<Row>, siteId: string, isWanted = false): Promise<boolean> {
    const row = await this.store.findSame(thing, siteId);
    if (!row || isRefused(row) || this.isHeld(row)) {
      return false;
    }
    if (isWaiting(row) && !isWanted && !(await this.mayLeave(row, siteId))) {
      return false;
    }
    try {
      await (row.answer ?? this.sendRow(row, siteId));
      await this.finish(row, siteId);
    } catch (error) {
      if (!CoreError.isRefusal(error)) {
        throw error;
      }
      await this.refuse(row, error, siteId);
      if (error.errorcode !== NEWER) {
        const name = this.textUtils.escapeHTML(await this.getName(row, siteId));
        const warning = this.getWarning(name, error);
        await this.keepWarning(this.getWarningId(row), warning, '', siteId);
      }
    }
    return true;
  }

  private isHeld(row: Row): boolean {
    return [this.getSyncId(row), this.nameRow(row)].some((id) => this.sync.isBlocked(this.component, id));
  }

  /** By itself. Files to upload also wait for a network that the user allows for that. */
  protected async mayLeave(row: Row, siteId: string): Promise<boolean> {
    return !(await this.isChanging(row, siteId)) && ((await this.cron.mayBeLarge()) || !(await this.hasNewFiles(row)));
  }

  /** Whether the row would arrive in words that its user has begun to change, and could not change later. */
  private async isChanging(row: Row, siteId: string): Promise<boolean> {
    return this.isFinal(row) && (await this.drafts.find(`${this.nameRow(row)} `, siteId)).length > 0;
  }

  private async hasNewFiles(row: Row): Promise<boolean> {
    let areNew = false;
    await this.takeFiles(row, async (files) => {
      areNew ||= this.files.areNew(files);
      return files;
    });
    return areNew && this.isVersion(row);
  }

  private async sendRow(row: CoreOfflineRow<Row>, siteId: string, options?: CoreUploadOptions): Promise<void> {
    const { callid, ...sent } = await this.uploadFiles(row, siteId, options);
    if (this.network.online()) {
      this.store.setTried(row, siteId).catch((error) => this.logger.warn('A try is not noted', error));
    }
    const seen = await this.send(sent as unknown as Row, siteId, callid).catch(async (error) => {
      const same = hasCode(error, NEWER) ? await this.findSame?.(row, siteId, callid) : undefined;
      return same ?? Promise.reject(error);
    });
    await this.store.setTaken(row, seen, siteId).catch((error) => this.logger.error('It will be sent again', error));
    this.sent.set(this.nameTurn(row, siteId), row);
    this.tries.delete(this.nameTurn(row, siteId));
    await tryToStore(this.noteVersion(row, seen, siteId));
    const { courseid } = row as { courseid?: number };
    this.events.trigger(CoreEventsProvider.WORK_SENT, { courseid }, siteId);
  }

  /** What is deleted takes no files along. One that the site has no more may have gone with a newer version of the item. */
  private async uploadFiles(
    row: CoreOfflineRow<Row>,
    siteId: string,
    options?: CoreUploadOptions,
  ): Promise<CoreOfflineRow<Row>> {
    const upload = (files: CoreRowFiles, folder: string) => this.files.upload(files, folder, siteId, options);
    try {
      return this.isVersion(row) ? await this.takeFiles(row, upload) : row;
    } catch (error) {
      const isReplaced = hasCode(error, GONE) && (await this.hasNewer(row, siteId));
      throw isReplaced ? new CoreError('refused', (error as CoreError).error, NEWER) : error;
    }
  }

  private async hasNewer(row: Row, siteId: string): Promise<boolean> {
    const { seen } = this.store;
    if (!seen) {
      return false;
    }
    // An answer of a moment ago would still count as new.
    await (await this.sites.getSite(siteId)).ageAnswersStartingWith('');
    return Number(await this.readAnew(row, siteId)) > Number(row[seen]);
  }

  /** What was typed since the row was submitted builds on it, and not on what the site had before. */
  private async noteVersion(row: Row, version: unknown, siteId: string): Promise<void> {
    const { seen } = this.store;
    const before = this.store.nameDraft(row);
    const sent = { ...row, ...(seen && { [seen]: version }) };
    const after = this.store.nameDraft(sent);
    if (before === after) {
      return;
    }
    if (typeof version === 'number') {
      // A deletion leads back to what there was at first.
      this.versions.delete(`${siteId} ${after}`);
      this.versions.set(`${siteId} ${before}`, version);
    }
    const draft = await this.drafts.read(before, siteId);
    if (draft && !(await this.drafts.read(after, siteId))) {
      await this.drafts.save(after, JSON.stringify(this.rebase(JSON.parse(draft), sent)), siteId);
    }
    await this.drafts.delete(before, siteId);
  }

  /** The row as if its user had seen what own work has made of the item since, which they know. */
  private follow<Known extends Partial<Row>>(row: Known, siteId: string): Known {
    const { seen } = this.store;
    const version = seen && this.versions.get(`${siteId} ${this.store.nameDraft(row)}`);
    return version === undefined ? row : this.follow({ ...row, [seen!]: version }, siteId);
  }

  /** The row goes when the screens can do without it. */
  private async finish(row: Row, siteId: string): Promise<void> {
    await this.readAnew(row, siteId);
    await this.discard(row, siteId).catch((error) => this.logger.error('Sent work could not be deleted', error));
  }

  /**
   * Answers what `read` does. Fails when the site is not reached any more. Whoever may not read the item has no screen that
   * shows it.
   */
  private async readAnew(row: Row, siteId: string): Promise<unknown> {
    const site = await this.sites.getSite(siteId);
    let version: unknown;
    try {
      await site.requireNewAnswers(async () => {
        version = await this.read?.(row, siteId);
      });
    } catch (error) {
      if (!CoreError.isRefusal(error)) {
        throw error;
      }
    }
    return version;
  }

  private readAnswer({ error, errorcode }: CoreError): CoreRowAnswer {
    return { error: this.textUtils.cleanTags(error), errorcode };
  }

  /** What its user reads of a stored row, and how they give it up. */
  protected async present(row: Row, siteId: string): Promise<Omit<CoreUnsentItem, 'name'>> {
    return { ...this.describe(await this.readFiles(row, siteId)), discard: () => this.discard(row, siteId) };
  }

  private async offer(parts: readonly Row[], siteId: string): Promise<Omit<CoreUnsentItem, 'name'>> {
    const items = await Promise.all(parts.map((row) => this.present(row, siteId)));
    const discard = async () => {
      for (const [index, row] of parts.entries()) {
        await this.withdraw(row, siteId, items[index].discard);
      }
    };
    const text = items.map((item) => `<div>${item.text ?? ''}</div>`).join('');
    const files = items.flatMap((item) => item.files ?? []);
    return { ...(items.length > 1 ? { text, files } : items[0]), discard };
  }

  /** The parts of what is over stand together, any other row by itself. */
  private joinParts(rows: readonly CoreOfflineRow<Row>[]): CoreOfflineRow<Row>[][] {
    const ended = rows.filter(hasEnded).map((row) => this.getWhole?.(row));
    const joined = new Map<unknown, CoreOfflineRow<Row>[]>();
    for (const row of rows) {
      const whole = this.getWhole?.(row);
      const name = whole !== undefined && ended.includes(whole) ? whole : row;
      joined.set(name, [...(joined.get(name) ?? []), row]);
    }
    return [...joined.values()];
  }

  private async sendAgain(
    parts: readonly CoreOfflineRow<Row>[],
    siteId: string,
    newer?: Promise<unknown>,
  ): Promise<void> {
    const [row] = parts;
    for (const part of parts) {
      await this.takeTurn(part, siteId, () => this.renew(part, siteId, newer));
    }
    if (this.isQueue) {
      await this.sendQueue(row, siteId);
      return;
    }
    try {
      await (parts.length > 1
        ? this.syncStored(this.getSyncId(row), siteId)
        : this.takeTurn(row, siteId, () => this.sendWaiting(row, siteId, true)));
    } catch (error) {
      this.logger.warn('It waits on', error);
      this.cron.hurry();
    }
    // Other pages may show it, too.
    this.tell(row, siteId);
  }

  /** Refused work waits again, unless its user has decided otherwise meanwhile. They have seen the newer version. */
  private async renew(row: CoreOfflineRow<Row>, siteId: string, newer?: Promise<unknown>): Promise<void> {
    const { seen } = this.store;
    const read = () => this.read!(row, siteId);
    // The network may have been away when the newer version was asked for.
    const renewed = seen && isReplaced(row) ? { ...row, [seen]: await (newer?.catch(read) ?? read()) } : row;
    if ((await this.store.findSame(row, siteId))?.callid === row.callid) {
      await this.renewCalls?.(row, siteId);
      await this.store.save({ ...renewed, answer: null }, siteId);
    }
  }

  private async keep(row: CoreOfflineRow<Row>, siteId: string, isTyped: boolean): Promise<void> {
    const keep = (files: CoreRowFiles, folder: string) => this.files.keep(files, folder, siteId);
    await this.store.save(await this.takeFiles(row, keep), siteId, isTyped);
  }

  /** Those of the row that neither its thing nor a draft of it names any more. */
  protected async deleteFiles(row: Row, siteId: string): Promise<void> {
    const drafts = await this.drafts.find(`${this.store.nameRow(row)} `, siteId);
    const rows = [await this.store.findSame(row, siteId), ...this.submitted];
    const left = `${JSON.stringify(rows)} ${drafts.join(' ')}`;
    await this.takeFiles(row, async (files, folder) => {
      await this.files.delete(files, folder, left, siteId);
      return files;
    });
  }

  /**
   * To the same call the site would say the same again: what its user still wants is another one. Of what is over it takes
   * no other part either.
   */
  private async refuse(row: CoreOfflineRow<Row>, error: CoreError, siteId: string): Promise<void> {
    const answer = this.readAnswer(error);
    const whole = hasEnded({ answer }) ? this.getWhole?.(row) : undefined;
    const waiting = whole === undefined ? [] : (await this.store.find({}, siteId)).filter(isWaiting);
    const others = waiting.filter((part) => this.getWhole!(part) === whole && this.nameRow(part) !== this.nameRow(row));
    for (const part of [row, ...others]) {
      await this.store.setAnswer(part, answer, siteId, this.nameCall(part, { ...part, answer }).callid);
    }
  }

  /** Changed work stays the same thing to the site, which may have it already. What it refused is asked anew. */
  private nameCall(row: Row, earlier?: CoreOfflineRow<Row>): CoreOfflineRow<Row> {
    const tried = !!earlier?.tried && isWaiting(earlier);
    if (earlier && isWaiting(earlier) && this.store.isSame(row, earlier)) {
      return { ...row, callid: earlier.callid, answer: null, tried };
    }
    const thing = earlier && !this.isOver(earlier) ? earlier.callid.replace(CONTENT, '') : crypto.randomUUID();
    return { ...row, callid: `${thing}.${crypto.randomUUID()}`, answer: null, tried };
  }

  /** Whether the next row under the same key is another thing. What others may change, too, stays the same for good. */
  private isOver(row: CoreOfflineRow<Row>): boolean {
    return row.answer?.errorcode === ARRIVED || (isTaken(row) && !this.store.seen);
  }

  private tell(row: Row, siteId: string): void {
    const data: CoreAutoSynced = { ...this.getEventData(row), id: this.getSyncId(row) };
    this.events.trigger(this.autoSyncedEvent, data, siteId);
  }

  /** Whatever is done to one thing is done one after the other. */
  protected async takeTurn<Result>(thing: Partial<Row>, siteId: string, work: () => Promise<Result>): Promise<Result> {
    const name = this.nameTurn(thing, siteId);
    const turn = Promise.allSettled([this.turns.get(name)]).then(work);
    this.turns.set(name, turn);
    try {
      return await turn;
    } finally {
      if (this.turns.get(name) === turn) {
        this.turns.delete(name);
        this.sent.delete(name);
      }
    }
  }

  private nameTurn(thing: Partial<Row>, siteId: string): string {
    return `${siteId} ${this.nameRow(thing)}`;
  }

  private isOf(id: CoreSyncId, row: Row): boolean {
    return String(this.getSyncId(row)) === String(id);
  }

  private takeFiles<Taken extends Row>(
    row: Taken,
    step: (files: CoreRowFiles, folder: string) => Promise<CoreRowFiles>,
  ): Promise<Taken> {
    const taken = this.withFiles(row, (files, list) =>
      step(files, [this.getFolder?.(row), list].filter(Boolean).join('/')),
    );
    return taken as Promise<Taken>;
  }
}

type Answered = Pick<CoreOfflineRow<object>, 'answer'>;

/** Whether the row waits for the site. */
export function isWaiting({ answer }: Answered): boolean {
  return !answer;
}

/** Whether the site has it, and its item was not read anew since. */
export function isTaken(row: Answered): boolean {
  return !isWaiting(row) && !isRefused(row);
}

/** Whether the row waits for its user, and not for the site. */
export function isRefused({ answer }: Answered): boolean {
  return answer?.error !== undefined;
}

/** Whether the site will take no part of the same thing. */
function hasEnded({ answer }: Answered): boolean {
  return ENDED.includes(answer?.errorcode ?? '');
}

/** Whether the site has something newer, which the user did not see when writing. */
export function isReplaced({ answer }: Answered): boolean {
  return answer?.errorcode === NEWER;
}

/** Whether the site has the same work already, as the user had written it before. */
export function hasArrived(error: unknown): boolean {
  return hasCode(error, ARRIVED);
}

function hasCode(error: unknown, code: string): boolean {
  return error instanceof CoreError && error.errorcode === code;
}
