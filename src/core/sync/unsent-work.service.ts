import { Injectable, Injector, type Type, inject } from '@angular/core';
import type { CoreTableSchema } from '@core/services/database';
import { settleAll } from '@core/services/settle-all';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreTableMigration } from '@core/update/update.records';

/** What a feature keeps on the device until its site has it. The feature's record names it, and nothing else has to. */
export interface CoreUnsentWorkTable {
  readonly table: CoreTableSchema;
  /** The table of the previous app that held the same work. */
  readonly legacyName?: string;
  /** Columns that had another name there, each with the one that it has here. */
  readonly legacyColumns?: Readonly<Record<string, string>>;
  /** The service that sends it, a `CoreOfflineSync`. Loaded only when there is something to send. */
  readonly sync: () => Promise<Type<{ syncAll(siteId: string): Promise<void> }>>;
}

const LEGACY_TYPES = { JSON: 'object', BOOLEAN: 'boolean' } as const;

/** Knows what the accounts on this device have not sent yet. */
@Injectable({ providedIn: 'root' })
export class CoreUnsentWork {
  private readonly injector = inject(Injector);
  private readonly sites = inject(CoreSitesProvider);
  private readonly tables: CoreUnsentWorkTable[] = [];

  addTables(tables: readonly CoreUnsentWorkTable[]): void {
    this.tables.push(...tables);
    this.sites.createTablesFromSchema(
      tables.map(({ table }) => ({ ...table, columns: [...table.columns, { name: 'callid', type: 'TEXT' }] })),
    );
  }

  /** Work that cannot be counted may be there too. */
  async isKeptFor(siteId: string): Promise<boolean> {
    try {
      return (await this.find(siteId)).length > 0;
    } catch {
      return true;
    }
  }

  /** Fails when something could not be sent. It stays on the device. */
  async send(siteId: string): Promise<void> {
    const waiting = await this.find(siteId);
    await settleAll(waiting.map(async ({ sync }) => this.injector.get(await sync()).syncAll(siteId)));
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

  private async find(siteId: string): Promise<CoreUnsentWorkTable[]> {
    const database = await this.sites.getSiteDb(siteId);
    const counts = await Promise.all(this.tables.map(({ table }) => database.countRecords(table.name)));
    return this.tables.filter((_, index) => counts[index]);
  }
}
