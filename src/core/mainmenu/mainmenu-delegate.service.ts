import { Injectable, Signal, signal } from '@angular/core';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreMainMenuEntry, CoreMainMenuHandler } from './mainmenu.records';

/** The entries of the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuDelegate extends CoreDelegateBase<CoreMainMenuHandler> {
  private readonly entries = signal<readonly CoreMainMenuEntry[]>([]);

  constructor() {
    super('CoreMainMenuDelegate', true);
    void this.whenLoaded();
  }

  /** What the current site enables, in the order of the menu. */
  getHandlers(): Signal<readonly CoreMainMenuEntry[]> {
    return this.entries;
  }

  /** Whether `getHandlers` is already the list of the current site. */
  areHandlersLoaded(): boolean {
    return this.loaded();
  }

  protected override handlersChanged(): void {
    const entries = [...this.enabledHandlers().values()].map((handler) =>
      Object.assign(handler.getDisplayData(), { name: handler.name, priority: handler.priority }),
    );
    this.entries.set(entries.sort((one, other) => other.priority - one.priority));
  }
}
