import { ApplicationRef, Injectable, inject, signal } from '@angular/core';

/** Once a browser has told that it prints, it takes the page as it stands, and Firefox does not even wait for promises. */
@Injectable({ providedIn: 'root' })
export class CorePaper {
  private readonly printing = signal(false);
  /** Nobody scrolls on paper, so what waits to come near the screen is drawn then. */
  readonly isPrinting = this.printing.asReadonly();

  constructor() {
    const application = inject(ApplicationRef);
    addEventListener('beforeprint', () => {
      this.printing.set(true);
      application.tick();
    });
    addEventListener('afterprint', () => this.printing.set(false));
  }
}
