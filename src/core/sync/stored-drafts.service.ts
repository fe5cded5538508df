import { Injectable, inject } from '@angular/core';
import { CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { removeFileKeys } from '@core/sites/site-address';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import { KeyValueStore } from '@platform/key-value-store';
import { TabOwner } from '@platform/tab-owner';
import { DRAFTS } from './drafts.table';

interface LeftDraft {
  readonly id: string;
  /** Missing when there is none any more. */
  readonly value?: string;
}

export interface CoreStoredDraft {
  readonly id: string;
  readonly value: string;
}

/** Event: a form has kept another text, or its user has discarded it elsewhere. */
export const DRAFT_KEPT: CoreEventName<CoreKeptDraft> = 'core_draft_kept';

/** Data of `DRAFT_KEPT`. */
export interface CoreKeptDraft {
  readonly id: string;
  /** Missing when there is none any more. */
  readonly text?: string;
}

/** Each account has a list of its own, which goes with it. */
const LEFT = 'core_drafts_left ';

/** What was typed and not sent yet, as JSON, by the name of its form. Forms take `CoreWriting` or `keepDraft`. */
@Injectable({ providedIn: 'root' })
export class CoreStoredDrafts {
  private readonly events = inject(CoreEventsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreStoredDrafts');
  private readonly sites = inject(CoreSitesProvider);
  private readonly store = inject(KeyValueStore);
  private readonly tabOwner = inject(TabOwner);
  private readonly taken = this.takeLeft();

  async read(id: string, siteId?: string): Promise<string | undefined> {
    return (await this.getAll(siteId)).find((draft) => draft.id === id)?.value;
  }

  /** Those whose names begin so. */
  async find(start: string, siteId?: string): Promise<string[]> {
    return (await this.getAll(siteId)).filter(({ id }) => id.startsWith(start)).map(({ value }) => value);
  }

  /** With what the page before has left, as long as the database has no room for it. */
  async getAll(siteId = this.sites.getCurrentSiteId()): Promise<CoreStoredDraft[]> {
    await this.taken;
    const stored = await (await this.sites.getSiteDb(siteId)).getAllRecords<CoreStoredDraft>(DRAFTS.name);
    const left = this.readLeft(siteId);
    const others = stored.filter(({ id }) => !left.some((draft) => draft.id === id));
    return [...others, ...left.flatMap(({ id, value }) => (value ? { id, value } : []))];
  }

  async save(id: string, text: string, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    const value = removeFileKeys(text);
    const database = await this.sites.getSiteDb(siteId);
    await this.keepAnyway(database.insertRecord(DRAFTS.name, { id, value }), id, value, siteId);
  }

  /**
   * For a page that ends: a database would take too long. The next page finds the draft among the others. Once another tab
   * has the databases, its user has gone on there.
   */
  saveAtEnd(id: string, text: string | undefined, siteId: string): void {
    if (this.tabOwner.state() === 'elsewhere') {
      return;
    }
    const value = text && removeFileKeys(text);
    this.forgetLeft(id, siteId);
    this.store.set(LEFT + siteId, JSON.stringify([...this.readLeft(siteId), { id, value }]));
  }

  async delete(id: string, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    this.events.trigger(DRAFT_KEPT, { id } satisfies CoreKeptDraft, siteId);
    await this.taken;
    await this.remove(id, siteId);
  }

  private async remove(id: string, siteId: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    await this.keepAnyway(database.deleteRecords(DRAFTS.name, { id }), id, undefined, siteId);
  }

  /** A full device neither stores nor deletes in its database. */
  private async keepAnyway(
    storing: Promise<unknown>,
    id: string,
    value: string | undefined,
    siteId: string,
  ): Promise<void> {
    if (await tryToStore(storing)) {
      this.forgetLeft(id, siteId);
    } else {
      this.saveAtEnd(id, value, siteId);
    }
  }

  private readLeft(siteId: string): readonly LeftDraft[] {
    return JSON.parse(this.store.get(LEFT + siteId) ?? '[]');
  }

  /** For whoever has stored or deleted the draft in the database by other ways. */
  forgetLeft(id: string, siteId = this.sites.getCurrentSiteId()): void {
    const left = this.readLeft(siteId);
    const others = left.filter((draft) => draft.id !== id);
    if (others.length < left.length) {
      this.store.set(LEFT + siteId, JSON.stringify(others));
    }
  }

  /** What the databases have no room for stays where it is, and is read there. */
  private async takeLeft(): Promise<void> {
    const sites = await this.sites.getSitesIds().catch(() => []);
    const left = sites.flatMap((siteId) => this.readLeft(siteId).map((draft) => ({ ...draft, siteId })));
    for (const { id, value, siteId } of left) {
      try {
        await tryToStore(value ? this.save(id, value, siteId) : this.remove(id, siteId));
      } catch (error) {
        this.logger.warn('A draft is lost', error);
        this.forgetLeft(id, siteId);
      }
    }
  }
}
