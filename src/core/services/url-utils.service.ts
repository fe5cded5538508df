import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class CoreUrlUtilsProvider {
  /** The address as typed, tidied. */
  formatURL(url: string): string {
    throw new Error(`not built ${url}`);
  }

  isHttpURL(url: string): boolean {
    throw new Error(`not built ${url}`);
  }

  isAbsoluteURL(url: string): boolean {
    throw new Error(`not built ${url}`);
  }

  /** Adds "www." after the scheme when it is missing, else takes it away. */
  addOrRemoveWWW(url: string): string {
    throw new Error(`not built ${url}`);
  }
}
