import { Injectable, inject } from '@angular/core';
import type { CoreDatabase, CoreRecord, CoreTableSchema } from '@core/services/database';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { LegacyStores } from '@platform/legacy-stores';
import { Secrets } from '@platform/secrets';
import { convertRecord } from './convert-record';
import type { CoreTableMigration } from './update.records';

/** The tables of the previous app whose rows this database has. */
const MOVED: CoreTableSchema = {
  name: 'moved_tables',
  columns: [{ name: 'name', type: 'TEXT', primaryKey: true }],
};

interface Column {
  readonly name: string;
  /** 1 when a row needs a value there. */
  readonly notnull: number;
}

/** Moves the tables of the previous app into the databases of this one. */
@Injectable({ providedIn: 'root' })
export class CoreLegacyTables {
  private readonly stores = inject(LegacyStores);
  private readonly secrets = inject(Secrets);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreUpdateManagerProvider');

  /** Answers whether the store holds nothing of these tables any more. One that fails does not stop the others. */
  async move(store: string, database: CoreDatabase, tables: readonly CoreTableMigration[]): Promise<boolean> {
    database.createTablesFromSchema([MOVED]);
    let isDone = true;
    for (const table of tables) {
      try {
        await this.moveTable(store, database, table);
      } catch (error) {
        isDone = false;
        this.logger.error(`Error migrating table ${table.name} to ${table.newName ?? table.name}:`, error);
      }
    }
    return isDone;
  }

  private async moveTable(store: string, database: CoreDatabase, table: CoreTableMigration): Promise<void> {
    const { name } = table;
    const legacyRecords = await this.stores.read(store, name);
    if (!legacyRecords.length) {
      return;
    }
    // The app may have been closed between the two writes.
    if (!(await database.countRecords(MOVED.name, { name }))) {
      const records = legacyRecords.map((record) => convertRecord(record, table));
      await this.insert(database, table, await Promise.all(records.map((record) => this.encrypt(record, table))));
    }
    // What was moved would take the room twice, and its secrets lie there readable.
    await this.stores.clear(store, name);
  }

  /** Rows with the same key are newer, and stay. */
  private async insert(
    database: CoreDatabase,
    { name, newName = name }: CoreTableMigration,
    records: readonly CoreRecord[],
  ): Promise<void> {
    const found = await database.query<Column>('select name, "notnull" from pragma_table_info(?)', [newName]);
    const columns = found.map((column) => column.name);
    const places = columns.map(() => '?').join(', ');
    const sql = `insert into "${newName}" ("${columns.join('", "')}") values (${places}) on conflict do nothing`;
    await database.batch([
      ...this.dropIncomplete(name, records, found).map(
        (record) => [sql, columns.map((column) => record[column] ?? null)] as const,
      ),
      [`insert into ${MOVED.name} (name) values (?)`, [name]],
    ]);
  }

  /**
   * The old stores asked for no value, and one record without it would keep all others back. When every record lacks it
   * they stay where they are, since a later version may know better.
   */
  private dropIncomplete(
    table: string,
    records: readonly CoreRecord[],
    columns: readonly Column[],
  ): readonly CoreRecord[] {
    const required = columns.filter(({ notnull }) => notnull);
    const complete = records.filter((record) => required.every(({ name }) => (record[name] ?? null) !== null));
    if (!complete.length || complete.length === records.length) {
      return records;
    }
    this.logger.warn(`${records.length - complete.length} incomplete records of table ${table} were not moved`);
    return complete;
  }

  private async encrypt(record: CoreRecord, { secrets = [] }: CoreTableMigration): Promise<CoreRecord> {
    const hidden = secrets.map(async (name) => [name, await this.secrets.encrypt(String(record[name] ?? ''))]);
    return { ...record, ...Object.fromEntries(await Promise.all(hidden)) };
  }
}
