import { Injectable, inject } from '@angular/core';
import type { CorePage } from '@core/navigation/page';
import type { CoreTableSchema } from '@core/services/database';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';

/** What is synchronised as one: a number, or a text such as "12#3". A number equals its text. */
export type CoreSyncId = number | string;

const TIMES: CoreTableSchema = {
  name: 'sync',
  columns: [
    { name: 'component', type: 'TEXT', notNull: true },
    { name: 'id', type: 'TEXT', notNull: true },
    { name: 'time', type: 'INTEGER' },
  ],
  primaryKeys: ['component', 'id'],
};

const WARNINGS: CoreTableSchema = {
  name: 'sync_warnings',
  columns: [
    { name: 'component', type: 'TEXT', notNull: true },
    { name: 'id', type: 'TEXT', notNull: true },
    { name: 'warning', type: 'TEXT', notNull: true },
    // Now always empty. What was refused stands with its item.
    { name: 'refused', type: 'TEXT', notNull: true },
  ],
  primaryKeys: ['component', 'id', 'warning', 'refused'],
};

/** What the synchronisation services share: the items that are being edited, and what each site's database remembers. */
@Injectable({ providedIn: 'root' })
export class CoreSyncProvider {
  /** The page in which each thing is being written, by its site and name. */
  readonly forms = new Map<string, CorePage>();

  private readonly sites = inject(CoreSitesProvider);
  private readonly blocks: { readonly item: string; readonly operation: string }[] = [];

  constructor() {
    this.sites.createTablesFromSchema([TIMES, WARNINGS]);
  }

  /**
   * Keeps synchronisation away from an item, or from one thing, until the same block is ended. Pages take `hold` of the
   * service. Blocks know no site, since a page may be destroyed when another site has become current.
   */
  blockOperation(component: string, id: CoreSyncId, operation = ''): void {
    this.blocks.push({ item: `${component}#${id}`, operation });
  }

  /** Ends one block of that name. The item stays blocked while another page holds it, under the same name too. */
  unblockOperation(component: string, id: CoreSyncId, operation = ''): void {
    const item = `${component}#${id}`;
    const place = this.blocks.findIndex((block) => block.item === item && block.operation === operation);
    if (place >= 0) {
      this.blocks.splice(place, 1);
    }
  }

  isBlocked(component: string, id: CoreSyncId): boolean {
    return this.blocks.some(({ item }) => item === `${component}#${id}`);
  }

  /** Milliseconds since 1970; 0 when the item was never synchronised. */
  async getSyncTime(component: string, id: CoreSyncId, siteId: string): Promise<number> {
    const database = await this.sites.getSiteDb(siteId);
    const [row] = await database.getRecords<{ time: number }>(TIMES.name, { component, id: String(id) });
    return row?.time ?? 0;
  }

  async setSyncTime(component: string, id: CoreSyncId, siteId: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    await tryToStore(database.insertRecord(TIMES.name, { component, id: String(id), time: Date.now() }));
  }

  /** What the user has not read yet of refused work, as HTML. */
  async getWarnings(component: string, id: CoreSyncId, siteId: string): Promise<string[]> {
    const database = await this.sites.getSiteDb(siteId);
    const rows = await database.getRecords<{ warning: string }>(WARNINGS.name, { component, id: String(id) });
    return rows.map(({ warning }) => warning);
  }

  async addWarning(component: string, id: CoreSyncId, warning: string, siteId: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    await database.insertRecord(WARNINGS.name, { component, id: String(id), warning, refused: '' });
  }

  async deleteWarnings(component: string, id: CoreSyncId, warnings: readonly string[], siteId: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const deletions = warnings.map((warning) =>
      database.deleteRecords(WARNINGS.name, { component, id: String(id), warning }),
    );
    await Promise.all(deletions);
  }
}
