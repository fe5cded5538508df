import { type Signal, signal, untracked } from '@angular/core';

export interface CoreAction<Arguments extends unknown[]> {
  /** Does nothing while an earlier call is under way. */
  (...args: Arguments): Promise<void>;
  readonly running: Signal<boolean>;
}

/**
 * Work that a tap starts, and that a second tap does not start again before it is done:
 *
 *     protected readonly save = action(async () => { … });
 *
 *     <ion-button [disabled]="save.running()" (click)="save()">
 *
 * What the event itself needs, such as `$event.stopPropagation()`, stands in the template: it holds for the second tap, too.
 * The choice of a list is no action. It replaces the one before, and only the last one shows: see `latest`.
 */
export function action<Arguments extends unknown[]>(work: (...args: Arguments) => unknown): CoreAction<Arguments> {
  const running = signal(false);
  const run = async (...args: Arguments) => {
    if (untracked(running)) {
      return;
    }
    running.set(true);
    try {
      await work(...args);
    } finally {
      running.set(false);
    }
  };
  return Object.assign(run, { running: running.asReadonly() });
}
