import type { SqlDatabases } from '@platform/sql/databases';

export interface CoreTableColumn {
  readonly name: string;
  readonly type: 'TEXT' | 'INTEGER';
  readonly primaryKey?: boolean;
  readonly notNull?: boolean;
  readonly unique?: boolean;
}

export interface CoreTableSchema {
  readonly name: string;
  readonly columns: readonly CoreTableColumn[];
  /** The columns of a composite key. */
  readonly primaryKeys?: readonly string[];
}

export type CoreColumnValue = string | number | null;
/** Column values that must all match. */
export type CoreConditions = Readonly<Record<string, CoreColumnValue>>;
export type CoreRecord = Record<string, CoreColumnValue>;

/** The app's own database or that of one site. */
export class CoreDatabase {
  constructor(
    private readonly databases: SqlDatabases,
    readonly name: string,
  ) {}

  /** Creates the tables that do not exist yet. Statements that come later find them: a database runs them in order. */
  createTablesFromSchema(schemas: readonly CoreTableSchema[]): Promise<void> {
    throw new Error(`not built ${schemas}`);
  }

  /** Replaces a row with the same key. */
  insertRecord(table: string, record: CoreConditions): Promise<void> {
    throw new Error(`not built ${table} ${record}`);
  }

  insertRecords(table: string, records: readonly CoreConditions[]): Promise<void> {
    throw new Error(`not built ${table} ${records}`);
  }

  /** Fails when no row matches. */
  getRecord<T extends object>(table: string, conditions: CoreConditions): Promise<T> {
    throw new Error(`not built ${table} ${conditions}`);
  }

  getRecords<T extends object>(table: string, conditions?: CoreConditions): Promise<T[]> {
    throw new Error(`not built ${table} ${conditions}`);
  }

  getAllRecords<T extends object>(table: string): Promise<T[]> {
    return this.getRecords(table);
  }

  updateRecords(table: string, values: CoreConditions, conditions: CoreConditions): Promise<void> {
    throw new Error(`not built ${table} ${values} ${conditions}`);
  }

  deleteRecords(table: string, conditions?: CoreConditions): Promise<void> {
    throw new Error(`not built ${table} ${conditions}`);
  }

  countRecords(table: string, conditions?: CoreConditions): Promise<number> {
    throw new Error(`not built ${table} ${conditions}`);
  }

  delete(): Promise<void> {
    return this.databases.delete(this.name);
  }
}
