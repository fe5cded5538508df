import { Injectable } from '@angular/core';
import { KeyValueStore } from './key-value-store';

/** The same until the app is closed: a reload keeps it, and nobody finds it there later. */
@Injectable({ providedIn: 'root' })
export class TabStore extends KeyValueStore {
  protected override open(): Storage {
    return sessionStorage;
  }
}
