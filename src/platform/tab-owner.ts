import { Injectable, signal } from '@angular/core';

export type TabState = 'asking' | 'owner' | 'elsewhere';

/** One tab at a time owns the databases and the periodic work. */
@Injectable({ providedIn: 'root' })
export class TabOwner {
  readonly state = signal<TabState>('asking').asReadonly();

  /** Resolves once this tab owns the databases; it may wait for the user to take over. */
  whenOwner(): Promise<void> {
    throw new Error('not built');
  }

  /** Takes the databases from the tab that has them. */
  takeOver(): Promise<void> {
    throw new Error('not built');
  }

  /** What must be saved before another tab takes over. */
  onTaken(save: () => void | Promise<void>): void {
    throw new Error(`not built ${save}`);
  }

  /** Hands a link or a finished browser sign-in to the owning tab. */
  handOver(address: string): void {
    throw new Error(`not built ${address}`);
  }

  /** Addresses that other tabs have handed over. */
  onAddress(open: (address: string) => void): void {
    throw new Error(`not built ${open}`);
  }
}
