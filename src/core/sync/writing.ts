import { DestroyRef, inject, signal } from '@angular/core';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import type { CoreUploadWatch } from '@core/fileuploader/fileuploader.records';
import { CoreUploadDialog } from '@core/fileuploader/upload-dialog.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePage } from '@core/navigation/page';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreOfflineStore } from './offline-store';
import type { CoreOfflineRow } from './rows';
import type { CoreSyncServiceBase } from './sync-base';
import { CoreSyncProvider } from './sync.service';

/** Not all that changes a form tells of it. In milliseconds. */
const LOOK = 1000;
/** Milliseconds after which the user hears what a form waits for. */
const PATIENCE = 500;

/**
 * What a form writes, from its opening until it is on its way:
 *
 *     private readonly writing = new CoreWriting(this.replySync, () => this.hasChanged() && this.makeRow());
 *
 *     const opened = await this.writing.open(thing);        // nothing: another page shows now, in which it is written
 *     const original = opened.waiting ?? this.makeRow(…);   // read from the site after `open`
 *     const typed = await this.writing.findTyped(original);
 *
 * What the user types outlives a reload. What waits of the thing stays on the device while the form is open.
 */
export class CoreWriting<Row extends object> {
  /** What was typed over an earlier version of the item. The user may take it instead: see `core-older-draft`. */
  readonly older = signal<Row | undefined>(undefined);

  private readonly chosenFiles = inject(CoreChosenFiles);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreWriting');
  private readonly navigation = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  private readonly sites = inject(CoreSitesProvider);
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly forms = inject(CoreSyncProvider).forms;
  private readonly uploadDialog = inject(CoreUploadDialog);
  private isOver = false;
  private isOnItsWay = false;
  /** What is on its way, or was the last time. */
  private sending?: Promise<unknown>;
  /** The draft that is stored, or that the user has given up. */
  private kept?: Row;
  /** What the form said last. */
  private latest?: Row;
  /** What it held when that was submitted. It may go on saying so until the item was read anew. */
  private submitted?: Row;
  /** What the user does not mind to lose, once the page has gone. */
  private unwanted?: Row;
  private keeping: Promise<unknown> = Promise.resolve();
  private isDue = false;
  private closeForm = () => {};
  /** The thing that is written here without `open`. */
  private begun?: string;
  private hasLooked = false;

  /** @param read what the user has changed, as a row; nothing while all is as it was */
  constructor(
    readonly sync: CoreSyncServiceBase<Row>,
    private readonly read: () => Row | false | undefined | Promise<Row | false | undefined>,
  ) {
    const keep = () => this.keepNow();
    const timer = setInterval(keep, LOOK);
    const listening = new AbortController();
    document.addEventListener('input', keep, listening);
    // The draft before may still be on its way to the device when the app ends.
    document.addEventListener('input', () => void this.look().catch(() => undefined), listening);
    document.addEventListener('visibilitychange', keep, listening);
    addEventListener('pagehide', () => this.keepAtEnd(), listening);
    inject(DestroyRef).onDestroy(() => {
      clearInterval(timer);
      listening.abort();
      this.isOver = true;
      keep();
      this.close();
      // The account may have gone, too.
      void this.dropUnwanted().catch(() => undefined);
      // A file that was asked for here may come later.
      void this.chosenFiles.whenChosen().then(keep);
    });
  }

  private get store(): CoreOfflineStore<Row> {
    return this.sync.store;
  }

  /**
   * Begins to write the thing, which the fields of its key name, with what waits of it. Nothing when the thing is being
   * written in another page, which shows then, or when the form was closed or has opened for something else meanwhile.
   */
  async open(thing: Partial<Row>): Promise<{ readonly waiting?: CoreOfflineRow<Row> } | undefined> {
    this.close();
    this.isOnItsWay = false;
    this.kept = undefined;
    const name = this.nameForm(thing);
    const other = this.forms.get(name);
    if (other) {
      await other.show();
      return undefined;
    }
    const open = new AbortController();
    this.closeForm = () => open.abort();
    this.forms.set(name, this.page);
    open.signal.addEventListener('abort', () => this.forms.delete(name));
    const { waiting, free } = await this.whileSending(this.sync.open(thing, this.siteId), open.signal);
    if (!open.signal.aborted) {
      open.signal.addEventListener('abort', free);
      return { waiting };
    }
    free();
    // A page that has gone is in nobody's way, and one that reads again opens the same form.
    return this.isOver || this.forms.get(name) === this.page ? { waiting } : undefined;
  }

  /**
   * The time that tells a new thing from others of its item, in the field with this name: a draft that was submitted in no
   * form yet goes on. `item` holds the other fields of the key.
   */
  async findBegun(item: Partial<Row>, field = 'timecreated' as keyof Row): Promise<number> {
    const id = this.sync.getSyncId(item as Row);
    const isOfItem = (row: Row) => (Object.keys(item) as (keyof Row)[]).every((name) => row[name] === item[name]);
    const listTimes = (rows: readonly Row[]) => rows.filter(isOfItem).map((row) => row[field] as number);
    const stored = listTimes(await this.sync.getStored(id, this.siteId));
    const drafts = listTimes(await this.sync.getDrafts(id, this.siteId));
    return drafts.findLast((time) => !stored.includes(time)) ?? Date.now();
  }

  /**
   * What was typed last over the version of the item that `original` stands for. An item that is a form itself asks for it
   * without `open`, so that what waits may leave, and again when it was read anew: what the form holds until then belongs
   * to the version before. Where something was typed of it in another page, that one shows.
   */
  findTyped(original: Partial<Row>): Promise<Row | undefined> {
    this.leadToBegun(original);
    this.keepNow();
    const found = this.keeping.then(() => this.findDrafts(original));
    this.keeping = found.catch(() => undefined);
    return found;
  }

  /** Whether the form may follow a newer answer of the site. A file that is being chosen belongs to what it shows now. */
  async isUntouched(): Promise<boolean> {
    await this.chosenFiles.whenChosen();
    return !(await this.read());
  }

  /** The draft in `older`, as typed over the version that `original` stands for. What the form holds takes its place. */
  async takeOlder(original: Row): Promise<Row> {
    const older = this.older()!;
    const typed = await this.read();
    const taken = this.store.rebase(older, original);
    await this.store.keepDraft(taken, this.siteId);
    if (typed) {
      const left = this.store.rebase(typed, older);
      await this.store.keepDraft(left, this.siteId);
      this.older.set(left);
    } else {
      await this.dropOlder();
    }
    return taken;
  }

  async dropOlder(): Promise<void> {
    await this.store.endDraft(this.older()!, this.siteId);
    this.older.set(undefined);
  }

  /**
   * As that of the synchronisation. What the site refuses stays in the form or, once that is left, with its item. So does
   * what the user gives up to send, since its files take too long.
   */
  submit(row: Row, mayWait?: boolean): Promise<boolean> {
    const sending = this.send(row, mayWait);
    this.sending = sending;
    return sending;
  }

  /** For work that stores the row by itself. Until it has, the draft stays, whatever the form says. */
  whileStored<Result>(work: () => Promise<Result>): Promise<Result> {
    const sending = this.waitFor(work);
    this.sending = sending;
    return sending;
  }

  /**
   * Whether nothing typed gets lost, or the user does not mind. For a form that closes in a page that stays: what is on its
   * way may come back to it, and its user has to see why first.
   */
  async mayClose(): Promise<boolean> {
    if (this.isOnItsWay) {
      await Promise.allSettled([this.sending]);
      return !(await this.findUnsent());
    }
    const mayClose = await this.mayLeave();
    await this.dropUnwanted();
    return mayClose;
  }

  /**
   * The same for the page as a whole. What was typed goes with it: another page may still keep the user here. Whoever opens
   * another account may be somebody else, and decides about nothing: it waits for its user.
   */
  async mayLeave(): Promise<boolean> {
    const row = !this.isOnItsWay && !this.navigation.isLeaving() && (await this.findUnsent());
    if (!row) {
      return true;
    }
    const mayLeave = await this.domUtils.confirmLeaving();
    this.unwanted = mayLeave ? row : undefined;
    return mayLeave;
  }

  /**
   * For a form that cannot open, since its item is gone: what was typed there waits for its user with the other refused work.
   * Answers whether there was anything. `item` holds the fields that name it.
   */
  giveBack(item: Partial<Row>, error: unknown): Promise<boolean> {
    return this.sync.refuseDrafts(item, error, this.page, this.siteId);
  }

  /** Deletes what waits of the thing, too. */
  async discard(row: Row): Promise<void> {
    await this.sync.withdraw(row, this.siteId);
    await this.giveUp(row);
  }

  /** What waits may leave. */
  close(): void {
    this.closeForm();
    this.holdBegun(undefined);
  }

  private nameForm(thing: Partial<Row>): string {
    return `${this.siteId} ${this.store.nameRow(thing)}`;
  }

  /** Only whoever has just opened this page is on the way there. What stands beside a list may have opened by itself. */
  private leadToBegun(thing: Partial<Row>): void {
    const other = this.forms.get(this.nameForm(thing));
    const isNew = !this.hasLooked && this.page.visible() && this.page.stack.pane() !== 'beside';
    this.hasLooked = true;
    if (isNew && other && other !== this.page) {
      void this.page.giveWayTo(other);
    }
  }

  /** An item that is a form itself is open as one while something is typed in it. */
  private holdBegun(row: Row | undefined): void {
    const name = row && this.nameForm(row);
    if (this.begun && this.begun !== name) {
      this.forms.delete(this.begun);
      this.begun = undefined;
    }
    if (name && !this.forms.has(name)) {
      this.forms.set(name, this.page);
      this.begun = name;
    }
  }

  private async send(row: Row, mayWait?: boolean): Promise<boolean> {
    this.isOnItsWay = true;
    // What is typed from now on is not sent.
    const looking = this.look().catch(() => row);
    const forget = this.leadBackTo(row);
    await this.keeping;
    try {
      const watch: CoreUploadWatch = (upload) => this.uploadDialog.followLong(upload);
      const isThere = await this.sync.submit(row, this.siteId, { mayWait, isTyped: true, watch });
      this.goOn(await looking);
      return isThere;
    } catch (error) {
      forget();
      this.isOnItsWay = false;
      if (!this.isOver) {
        // The device may have had no room for it as a draft.
        this.kept = undefined;
        this.keepNow();
      } else if (error instanceof CoreError) {
        await this.sync.keepRefused(row, error, this.siteId);
      }
      this.sites.requireCurrentSite(this.siteId);
      throw error;
    }
  }

  private async waitFor<Result>(work: () => Promise<Result>): Promise<Result> {
    this.isOnItsWay = true;
    try {
      await this.keeping;
      return await work();
    } finally {
      this.isOnItsWay = false;
    }
  }

  /** What would get lost with the form. */
  private async findUnsent(): Promise<Row | undefined> {
    const row = await this.read();
    return row && JSON.stringify(row) !== JSON.stringify(this.submitted) ? row : undefined;
  }

  /** After a reload the page opens with what has become of the row, and not for another new thing. */
  private leadBackTo(row: Row): () => void {
    const form = this.sync.getForm?.(row);
    const params = form?.name === this.page.name ? form.params : {};
    const before = Object.fromEntries(Object.keys(params).map((name) => [name, this.page.params[name]]));
    this.page.keepParams(params);
    return () => this.page.keepParams(before);
  }

  private async findDrafts(original: Partial<Row>): Promise<Row | undefined> {
    const all = await this.sync.getDrafts(this.sync.getSyncId(original as Row), this.siteId);
    const drafts = all.filter((row) => this.store.nameRow(row) === this.store.nameRow(original));
    const isCurrent = (row: Row) => this.store.nameDraft(row) === this.store.nameDraft(original);
    const older = drafts.filter((row) => !isCurrent(row));
    // The site has it from a save whose answer was lost.
    const arrived = older.filter((row) => this.store.saysSame(row, original as Row));
    await Promise.all(arrived.map((row) => this.store.endDraft(row, this.siteId)));
    this.older.set(older.findLast((row) => !arrived.includes(row)));
    this.kept = undefined;
    return drafts.find(isCurrent);
  }

  /** Files may take their time. Whoever goes back does not wait for them. */
  private async whileSending<Result>(sending: Promise<Result>, closed: AbortSignal): Promise<Result> {
    let loading: { dismiss(): void } | undefined;
    const timer = setTimeout(() => (loading = this.domUtils.showModalLoading('core.sending', true, true)), PATIENCE);
    const stop = () => {
      clearTimeout(timer);
      loading?.dismiss();
    };
    closed.addEventListener('abort', stop);
    return sending.finally(stop);
  }

  /** The form may stay for a while, or for good. What it holds now is no draft. */
  private goOn(submitted?: Row): void {
    this.submitted = submitted;
    this.kept = submitted;
    this.isOnItsWay = false;
  }

  private async dropUnwanted(): Promise<void> {
    const { unwanted } = this;
    this.unwanted = undefined;
    await (unwanted && this.giveUp(unwanted));
  }

  private async giveUp(row: Row): Promise<void> {
    await this.sync.withdrawDraft(row, this.siteId, this.keeping);
    // The page may stay for a while, or after all.
    this.kept = row;
  }

  /** What the user types while a draft is on its way to the device goes with the next one. */
  private keepNow(): void {
    if (!this.isDue) {
      this.isDue = true;
      this.keeping = this.keeping.then(() => this.keep()).catch((error) => this.logger.error('It is not kept', error));
    }
  }

  /** There is no time to wait for the form. */
  private keepAtEnd(): void {
    const read = this.read();
    const row = read instanceof Promise ? this.latest : read;
    if (row && !this.isOnItsWay && JSON.stringify(row) !== JSON.stringify(this.kept)) {
      this.store.keepDraftAtEnd(row, this.siteId);
    }
  }

  private async look(): Promise<Row | undefined> {
    this.latest = (await this.read()) || undefined;
    if (this.latest && JSON.stringify(this.latest) !== JSON.stringify(this.unwanted)) {
      // Its user has written on.
      this.unwanted = undefined;
    }
    return this.latest;
  }

  /** Parts of a form go with its page or its account. Then its user has emptied nothing. */
  private isInUse(): boolean {
    return !this.isOver && this.sites.getCurrentSiteId() === this.siteId;
  }

  private async keep(): Promise<void> {
    this.isDue = false;
    if (this.isOnItsWay) {
      return;
    }
    const { kept } = this;
    const row = await this.look();
    this.holdBegun(this.isOver ? undefined : row);
    if (row && JSON.stringify(row) !== JSON.stringify(kept)) {
      await this.store.keepTyped(row, this.siteId);
      this.kept = row;
    }
    // The item may have got a new version meanwhile.
    const isMoved = row && kept && this.store.nameDraft(row) !== this.store.nameDraft(kept);
    if (kept && (isMoved || (!row && this.isInUse()))) {
      await this.store.endDraft(kept, this.siteId);
      this.kept = row;
    }
  }
}
