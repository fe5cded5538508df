import { Injectable, inject } from '@angular/core';
import type { CoreColumnValue, CoreDatabase, CoreRecord, CoreTableSchema } from '@core/services/database';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { type LegacyRecord, LegacyStores } from '@platform/legacy-stores';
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
  readonly type: string;
  /** 1 when a row needs a value there. */
  readonly notnull: number;
  /** The column's place in the key, from 1 on; 0 when it is no part of it. */
  readonly pk: number;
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
      const columns = await this.readColumns(database, table);
      const records = await this.convert(table.join?.(legacyRecords) ?? legacyRecords, table, columns);
      if (!records.length) {
        // They stay where they are, since a later version may know better.
        return;
      }
      await this.insert(database, table, columns, records);
    }
    // What was moved would take the room twice, and its secrets lie there readable.
    await this.stores.clear(store, name);
  }

  private readColumns(database: CoreDatabase, { name, newName = name }: CoreTableMigration): Promise<Column[]> {
    return database.query('select name, type, "notnull", pk from pragma_table_info(?)', [newName]);
  }

  /** The old stores took any record. One that the new table refuses would keep all others back. */
  private async convert(
    legacyRecords: readonly LegacyRecord[],
    table: CoreTableMigration,
    columns: readonly Column[],
  ): Promise<CoreRecord[]> {
    const records = await Promise.all(legacyRecords.map((record) => this.encrypt(convertRecord(record, table), table)));
    const taken = records.filter((record) => columns.every((column) => takes(column, record[column.name], columns)));
    if (taken.length < records.length) {
      this.logger.warn(`${records.length - taken.length} broken records of table ${table.name} were not moved`);
    }
    return taken;
  }

  /** Rows with the same key are newer, and stay. */
  private async insert(
    database: CoreDatabase,
    { name, newName = name }: CoreTableMigration,
    columns: readonly Column[],
    records: readonly CoreRecord[],
  ): Promise<void> {
    const names = columns.map((column) => column.name);
    const places = names.map(() => '?').join(', ');
    const sql = `insert into "${newName}" ("${names.join('", "')}") values (${places}) on conflict do nothing`;
    await database.batch([
      ...records.map((record) => [sql, names.map((column) => record[column] ?? null)] as const),
      [`insert into ${MOVED.name} (name) values (?)`, [name]],
    ]);
  }

  private async encrypt(record: CoreRecord, { secrets = [] }: CoreTableMigration): Promise<CoreRecord> {
    const hidden = secrets.map(async (name) => [name, await this.secrets.encrypt(String(record[name] ?? ''))]);
    return { ...record, ...Object.fromEntries(await Promise.all(hidden)) };
  }
}

/** Of any type, but for a key that is a single number. */
function takes({ type, notnull, pk }: Column, value: CoreColumnValue | undefined, columns: readonly Column[]): boolean {
  if (value === null || value === undefined) {
    return !notnull;
  }
  const isNumberKey = pk > 0 && type === 'INTEGER' && columns.filter((column) => column.pk).length === 1;
  return !isNumberKey || /^-?\d{1,15}$/.test(String(value));
}
