import { Injectable } from '@angular/core';

/** Small texts that are needed at once, before any database is open. */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  get(key: string): string | undefined {
    return localStorage.getItem(key) ?? undefined;
  }

  set(key: string, value: string): void {
    localStorage.setItem(key, value);
  }

  delete(key: string): void {
    localStorage.removeItem(key);
  }
}
