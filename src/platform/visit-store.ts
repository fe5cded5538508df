import { Injectable } from '@angular/core';
import { KeyValueStore } from './key-value-store';

/** Milliseconds. Whoever comes to the device after that is somebody else. The text for shared files names it. */
export const LONGEST_VISIT = 15 * 60 * 1000;

/**
 * What somebody leaves here who is not signed in. A reload keeps it; the next person does not find it: it goes when the app
 * is closed, when anybody signs in, and with time.
 */
@Injectable({ providedIn: 'root' })
export class VisitStore extends KeyValueStore {
  override get(key: string): string | undefined {
    const { text, time } = JSON.parse(super.get(key) ?? '{}');
    return Date.now() - time < LONGEST_VISIT ? text : undefined;
  }

  override set(key: string, text: string): void {
    super.set(key, JSON.stringify({ text, time: Date.now() }));
  }

  /** Ends the visit. */
  clear(): void {
    this.unstored.clear();
    this.storage()?.clear();
  }

  protected override open(): Storage {
    return sessionStorage;
  }
}
