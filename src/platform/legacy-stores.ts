import { Injectable } from '@angular/core';
import { readStored, useStorage } from './device-error';

export type LegacyRecord = Readonly<Record<string, unknown>>;

/** The stores of the previous app: IndexedDB databases with one object store a table. */
@Injectable({ providedIn: 'root' })
export class LegacyStores {
  /** Whether this device has the store. It is not made by asking. */
  async has(store: string): Promise<boolean> {
    const databases = await readStored(
      useStorage(() => indexedDB.databases()),
      [],
    );
    return databases.some(({ name }) => name === store);
  }

  /** Nothing when there is no such table. */
  async read(store: string, table: string): Promise<LegacyRecord[]> {
    return (await this.use(store, table, 'readonly', (records) => records.getAll())) ?? [];
  }

  async clear(store: string, table: string): Promise<void> {
    await this.use(store, table, 'readwrite', (records) => records.clear());
  }

  private async use<Result>(
    store: string,
    table: string,
    mode: IDBTransactionMode,
    work: (records: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result | undefined> {
    if (!(await this.has(store))) {
      return undefined;
    }
    const database = await settled(indexedDB.open(store));
    try {
      if (!database.objectStoreNames.contains(table)) {
        return undefined;
      }
      return await settled(work(database.transaction(table, mode).objectStore(table)));
    } finally {
      // Its transaction still ends as it would have.
      database.close();
    }
  }
}

function settled<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
