import { Injectable, inject } from '@angular/core';
import { CoreAppProvider } from './app.service';
import type { CoreTableSchema } from './database';

const TABLE: CoreTableSchema = {
  name: 'core_config',
  columns: [
    { name: 'name', type: 'TEXT', primaryKey: true },
    { name: 'value', type: 'TEXT' },
  ],
};

/** The app's settings store. */
@Injectable({ providedIn: 'root' })
export class CoreConfigProvider {
  private readonly database = inject(CoreAppProvider).getDB();

  constructor() {
    this.database.createTablesFromSchema([TABLE]);
  }

  /** The stored value is of the default's type. */
  async get<Value extends string | number>(key: string, defaultValue: Value): Promise<Value> {
    const [row] = await this.database.getRecords<{ value: string }>(TABLE.name, { name: key });
    if (!row) {
      return defaultValue;
    }
    return (typeof defaultValue === 'number' ? Number(row.value) : row.value) as Value;
  }

  async set(key: string, value: string | number): Promise<void> {
    await this.database.insertRecord(TABLE.name, { name: key, value });
  }

  /** Deletes all settings that name this, such as the id of an account, in their key. */
  async forget(name: string): Promise<void> {
    await this.database.query(`delete from ${TABLE.name} where instr(name, ?)`, [name]);
  }
}
