import { Injectable, signal } from '@angular/core';

interface Toast {
  readonly id: number;
  readonly text: string;
}

/** The short line that tells what was done, and goes by itself. The root component shows it. */
@Injectable({ providedIn: 'root' })
export class CoreToast {
  /** One at most. A list tells a line apart from the same one before, so that it is read out again. */
  readonly shown = signal<readonly Toast[]>([]);

  private count = 0;

  tell(text: string, milliseconds: number): void {
    const toast = { id: ++this.count, text };
    this.shown.set([toast]);
    setTimeout(() => this.shown.update((shown) => shown.filter((other) => other !== toast)), milliseconds);
  }
}
