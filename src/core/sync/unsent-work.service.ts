import { Injectable, Injector, type Type, inject } from '@angular/core';
import type { CoreTableSchema } from '@core/services/database';
import { settleAll } from '@core/services/settle-all';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreTableMigration } from '@core/update/update.records';
import { DRAFTS } from './drafts.table';
import { ROAD_COLUMNS } from './rows';
import type { CoreSyncServiceBase } from './sync-base';

/** What a feature keeps on the device until its site has it. The feature's record names it, and nothing else has to. */
export interface CoreUnsentWorkTable {
  readonly table: CoreTableSchema;
  /** The table of the previous app that held the same work. */
  readonly legacyName?: string;
  /** Columns that had another name there, each with the one that it has here. */
  readonly legacyColumns?: Readonly<Record<string, string>>;
  /** The service that sends it, a `CoreSyncServiceBase`. Loaded only when there is something to send. */
  readonly sync: () => Promise<Type<Pick<CoreSyncServiceBase<object>, 'syncAll' | 'getUnsent'>>>;
}

/** What the site has taken, and no screen has read since. */
const TAKEN = '{}';
const LEGACY_TYPES = { JSON: 'object', BOOLEAN: 'boolean' } as const;

/** Knows what the accounts on this device have not sent yet. */
@Injectable({ providedIn: 'root' })
export class CoreUnsentWork {
  private readonly injector = inject(Injector);
  private readonly sites = inject(CoreSitesProvider);
  private readonly tables: CoreUnsentWorkTable[] = [];

  constructor() {
    this.sites.createTablesFromSchema([DRAFTS]);
  }

  addTables(tables: readonly CoreUnsentWorkTable[]): void {
    this.tables.push(...tables);
    this.sites.createTablesFromSchema(
      tables.map(({ table }) => ({ ...table, columns: [...table.columns, ...ROAD_COLUMNS] })),
    );
  }

  /** The tables of which something is not on the site. `drafts` are the names of what was only typed. */
  async findKept(siteId: string, drafts: readonly string[]): Promise<CoreUnsentWorkTable[]> {
    const stored = await this.find(siteId, `answer is not '${TAKEN}'`);
    return this.tables.filter((one) => stored.includes(one) || drafts.some((name) => isDraftOf(one, name)));
  }

  /** Fails when something could not be sent. It stays on the device. What `isWanted` waits for no cheaper network. */
  async send(siteId: string, isWanted?: boolean): Promise<void> {
    const waiting = await this.find(siteId, `answer is null or answer = '${TAKEN}'`);
    await settleAll(waiting.map(async ({ sync }) => this.injector.get(await sync()).syncAll(siteId, isWanted)));
  }

  /** All that is written down of unsent work, as one text. */
  async readAll(siteId: string): Promise<string> {
    const database = await this.sites.getSiteDb(siteId);
    const tables = [DRAFTS, ...this.tables.map(({ table }) => table)];
    return JSON.stringify(await Promise.all(tables.map(({ name }) => database.getAllRecords(name))));
  }

  /** How the work of the previous app moves into these tables. */
  getMigrations(): CoreTableMigration[] {
    return this.tables.flatMap(({ legacyName: name, legacyColumns = {}, table }) => {
      const renamed = Object.entries(legacyColumns).map(([old, newName]) => ({ name: old, newName }));
      const converted = table.columns.flatMap((column) =>
        column.type in LEGACY_TYPES
          ? { name: column.name, type: LEGACY_TYPES[column.type as keyof typeof LEGACY_TYPES] }
          : [],
      );
      return name ? { name, newName: table.name, fields: [...renamed, ...converted] } : [];
    });
  }

  /** The tables that have rows on which the condition holds. */
  private async find(siteId: string, condition: string): Promise<CoreUnsentWorkTable[]> {
    const database = await this.sites.getSiteDb(siteId);
    const found = await Promise.all(
      this.tables.map(({ table }) => database.query(`select 1 from ${table.name} where ${condition} limit 1`)),
    );
    return this.tables.filter((_, index) => found[index].length);
  }
}

/** Whether the draft is that of a row of the table. */
export function isDraftOf({ table }: CoreUnsentWorkTable, draft: string): boolean {
  return draft.startsWith(`${table.name} `);
}
