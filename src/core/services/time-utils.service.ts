import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class CoreTimeUtilsProvider {
  /** Now, in whole Unix seconds. */
  timestamp(): number {
    return Math.floor(Date.now() / 1000);
  }
}
