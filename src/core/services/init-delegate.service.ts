import { Injectable } from '@angular/core';

export interface CoreInitHandler {
  readonly name: string;
  /** Higher ones run first; see `MAX_RECOMMENDED_PRIORITY`. */
  readonly priority?: number;
  /** The first page waits for a blocking handler, and later handlers run after it. */
  readonly blocking?: boolean;
  load(): Promise<unknown>;
}

/** Runs the start-up handlers. */
@Injectable({ providedIn: 'root' })
export class CoreInitDelegate {
  static readonly MAX_RECOMMENDED_PRIORITY = 600;

  registerHandler(handler: CoreInitHandler): void {
    throw new Error(`not built ${handler}`);
  }

  /** Runs the handlers; called once by the root component. */
  executeInitHandlers(): void {
    throw new Error('not built');
  }

  /** Resolves once start-up has finished: every blocking handler has run. */
  ready(): Promise<void> {
    throw new Error('not built');
  }

  isReady(): boolean {
    throw new Error('not built');
  }
}
