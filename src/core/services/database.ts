import type { SqlDatabases } from '@platform/sql/databases';
import type { Statement } from '@platform/sql/sql-database';
import { type TableSchema, quote } from '@platform/sql/table';
import { CoreError } from './error';

export type CoreTableSchema = TableSchema;
export type CoreColumnValue = string | number | null;
/** Column values that must all match. */
export type CoreConditions = Readonly<Record<string, CoreColumnValue>>;
export type CoreRecord = Record<string, CoreColumnValue>;

/**
 * The app's own database or that of one site. Values are bound, whoever wrote them. Names of tables and columns come
 * from the code.
 */
export class CoreDatabase {
  private missingTables: CoreTableSchema[] = [];
  private tablesCreated: Promise<unknown> = Promise.resolve();
  private deleted = false;
  /** Tables without rows. Each change ends that for the tables that it names. */
  private readonly empty = new Set<string>();
  private changes = 0;

  constructor(
    private readonly databases: SqlDatabases,
    readonly name: string,
  ) {}

  /**
   * Every later statement finds these tables, with columns that a later version of the app has added. What is missing is
   * created just before it, so that a database that nobody uses is not opened.
   */
  createTablesFromSchema(schemas: readonly CoreTableSchema[]): void {
    this.missingTables.push(...schemas);
  }

  /** Replaces a row with the same key. */
  async insertRecord(table: string, record: CoreConditions): Promise<void> {
    await this.query(...insert(table, record));
  }

  /** Inserts all records or, if one fails, none. */
  async insertRecords(table: string, records: readonly CoreConditions[]): Promise<void> {
    await this.insertTogether({ [table]: records });
  }

  /** The same for records of several tables, by the table's name. */
  async insertTogether(records: Readonly<Record<string, readonly CoreConditions[]>>): Promise<void> {
    await this.batch(Object.entries(records).flatMap(([table, own]) => own.map((record) => insert(table, record))));
  }

  /** Fails when no row matches. The error has no text, so that dialogs show that of the caller. */
  async getRecord<T extends object>(table: string, conditions: CoreConditions): Promise<T> {
    const [record] = await this.getRecords<T>(table, conditions);
    if (!record) {
      throw new CoreError('local', '', 'norecord');
    }
    return record;
  }

  getRecords<T extends object>(table: string, conditions: CoreConditions = {}): Promise<T[]> {
    return this.query(`select * from ${quote(table)}${where(conditions)}`, Object.values(conditions));
  }

  /** Asks once for a table without any: most of those that every screen looks into are empty. */
  async getAllRecords<T extends object>(table: string): Promise<T[]> {
    if (this.empty.has(table)) {
      return [];
    }
    const { changes } = this;
    const records = await this.getRecords<T>(table);
    if (!records.length && changes === this.changes) {
      this.empty.add(table);
    }
    return records;
  }

  async updateRecords(table: string, values: CoreConditions, conditions: CoreConditions): Promise<void> {
    const changes = Object.keys(values).map((column) => `${quote(column)} = ?`);
    await this.query(`update ${quote(table)} set ${changes.join(', ')}${where(conditions)}`, [
      ...Object.values(values),
      ...Object.values(conditions),
    ]);
  }

  async deleteRecords(table: string, conditions: CoreConditions = {}): Promise<void> {
    await this.query(`delete from ${quote(table)}${where(conditions)}`, Object.values(conditions));
  }

  async countRecords(table: string, conditions: CoreConditions = {}): Promise<number> {
    const sql = `select count(*) as number from ${quote(table)}${where(conditions)}`;
    const [{ number }] = await this.query<{ number: number }>(sql, Object.values(conditions));
    return number;
  }

  /** For what the others cannot say. The text of the statement is a constant; every value is bound to a "?". */
  async query<T extends object>(sql: string, values: readonly CoreColumnValue[] = []): Promise<T[]> {
    return (await this.run([sql], () => this.databases.query(this.name, sql, [...values]))) as T[];
  }

  /** Runs all statements or, if one fails, none. What is said of their texts at `query` holds here too. */
  async batch(statements: readonly Statement[]): Promise<void> {
    await this.run(
      statements.map(([sql]) => sql),
      () => this.databases.batch(this.name, statements),
    );
  }

  /** Leaves nothing of what was deleted or replaced: the log holds the old pages until it is emptied. */
  async forgetDeleted(): Promise<void> {
    await this.query('pragma wal_checkpoint(truncate)');
  }

  /** Statements that come later fail, so that work still under way does not bring the database back. */
  async delete(): Promise<void> {
    this.deleted = true;
    this.empty.clear();
    try {
      await this.databases.delete(this.name);
    } catch (error) {
      this.deleted = false;
      throw error;
    }
  }

  /** Sends what it is given at once, since a database runs its statements in the order in which they come. */
  private async run<Result>(statements: readonly string[], send: () => Promise<Result>): Promise<Result> {
    if (this.deleted) {
      throw new CoreError('cancelled', '', 'databasedeleted');
    }
    for (const sql of statements.filter((statement) => !statement.startsWith('select'))) {
      this.changes++;
      this.empty.forEach((table) => sql.includes(table) && this.empty.delete(table));
    }
    const [, result] = await Promise.all([this.createMissingTables(), send()]);
    return result;
  }

  /** What could not be created is tried again with the next statement. */
  private createMissingTables(): Promise<unknown> {
    const tables = this.missingTables;
    if (tables.length) {
      this.missingTables = [];
      this.tablesCreated = this.databases.createTables(this.name, tables).catch((error) => {
        this.missingTables.unshift(...tables);
        throw error;
      });
    }
    return this.tablesCreated;
  }
}

function where(conditions: CoreConditions): string {
  const columns = Object.keys(conditions);
  // "is" finds null too.
  return columns.length ? ` where ${columns.map((column) => `${quote(column)} is ?`).join(' and ')}` : '';
}

export function insert(table: string, record: CoreConditions): [sql: string, values: CoreColumnValue[]] {
  const columns = Object.keys(record);
  const places = columns.map(() => '?').join(', ');
  const sql = `insert or replace into ${quote(table)} (${columns.map(quote).join(', ')}) values (${places})`;
  return [sql, Object.values(record)];
}
