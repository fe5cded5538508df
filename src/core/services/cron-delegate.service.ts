import { Injectable } from '@angular/core';

/** A periodic task. */
export interface CoreCronHandler {
  readonly name: string;
  /** Without a site id: for every stored site. */
  execute(siteId?: string): Promise<unknown>;
  /** Milliseconds. */
  getInterval(): number;
  isSync?(): boolean;
  /** Whether it may also run when the user starts a synchronisation. */
  canManualSync?(): boolean;
}

@Injectable({ providedIn: 'root' })
export class CoreCronDelegate {
  register(handler: CoreCronHandler): void {
    throw new Error(`not built ${handler}`);
  }
}
