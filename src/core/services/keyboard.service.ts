import { Injectable, computed, inject, signal } from '@angular/core';
import { CoreEventsProvider } from './events.service';

/** An on-screen keyboard is higher than this; the bars of a browser that come and go are lower. */
const LOWEST = 150;

/** Watches the on-screen keyboard, which covers the lower part of the page. */
@Injectable({ providedIn: 'root' })
export class CoreKeyboard {
  private readonly events = inject(CoreEventsProvider);
  private readonly covered = signal(0);

  /** How much it covers, in pixels; 0 while it is closed. */
  readonly height = this.covered.asReadonly();
  readonly isOpen = computed(() => this.height() > 0);

  constructor() {
    window.visualViewport?.addEventListener('resize', ({ target }) => this.look(target as VisualViewport));
  }

  private look({ height, scale }: VisualViewport): void {
    const covered = window.innerHeight - height * scale;
    const before = this.covered();
    this.covered.set(covered > LOWEST ? covered : 0);
    if (this.covered() !== before) {
      this.events.trigger(CoreEventsProvider.KEYBOARD_CHANGE, { height: this.covered() });
    }
  }
}
