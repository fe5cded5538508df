import { Injectable } from '@angular/core';

/** Small texts that are needed at once, before any database is open. Without a storage they last until the app closes. */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  protected readonly unstored = new Map<string, string>();

  get(key: string): string | undefined {
    return this.unstored.get(key) ?? this.storage()?.getItem(key) ?? undefined;
  }

  set(key: string, value: string): void {
    try {
      this.open().setItem(key, value);
      this.unstored.delete(key);
    } catch {
      this.unstored.set(key, value);
    }
  }

  delete(key: string): void {
    this.unstored.delete(key);
    this.storage()?.removeItem(key);
  }

  /** Deletes all that names this, such as the id of an account, in its key or in its text. */
  forget(name: string): void {
    const keys = [...this.unstored.keys(), ...Object.keys(this.storage() ?? {})];
    keys.filter((key) => `${key} ${this.get(key)}`.includes(name)).forEach((key) => this.delete(key));
  }

  protected open(): Storage {
    return localStorage;
  }

  /** Some browsers refuse it altogether. */
  protected storage(): Storage | undefined {
    try {
      return this.open();
    } catch {
      return undefined;
    }
  }
}
