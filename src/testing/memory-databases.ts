import initSqlite from '@sqlite.org/sqlite-wasm';
import { DeviceError } from '@platform/device-error';
import { SqlDatabases } from '@platform/sql/databases';
import type { Params, Row, Statement } from '@platform/sql/sql-database';
import { SqlEngine } from '@platform/sql/sql-engine';
import type { TableSchema } from '@platform/sql/table';

/** The real SQL engine with its databases in memory. */
export class MemoryDatabases extends SqlDatabases {
  private readonly engine = initSqlite().then(
    (sqlite) => new SqlEngine({ open: () => new sqlite.oo1.DB(':memory:'), delete: () => {} }),
  );

  /** Whether nothing more can be written. */
  isFull = false;

  override async query(database: string, sql: string, params?: Params): Promise<Row[]> {
    if (this.isFull && !sql.startsWith('select')) {
      throw new DeviceError('storagefull');
    }
    return (await this.engine).query(database, sql, params);
  }

  override async batch(database: string, statements: readonly Statement[]): Promise<Row[][]> {
    if (this.isFull) {
      throw new DeviceError('storagefull');
    }
    return (await this.engine).batch(database, statements);
  }

  override async createTables(database: string, tables: readonly TableSchema[]): Promise<void> {
    return (await this.engine).createTables(database, tables);
  }

  override async delete(database: string): Promise<void> {
    return (await this.engine).delete(database);
  }
}
