import { Injectable } from '@angular/core';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreSettingsDisplayData, CoreSettingsHandler } from './settings.records';

/** The rows that features add to the list of settings. */
@Injectable({ providedIn: 'root' })
export class CoreSettingsDelegate extends CoreDelegateBase<CoreSettingsHandler> {
  constructor() {
    super('CoreSettingsDelegate');
  }

  /** What the current site enables, highest priority first. Complete once `whenLoaded` has resolved. */
  getHandlers(): readonly CoreSettingsDisplayData[] {
    const handlers = [...this.enabledHandlers().values()].sort((one, other) => other.priority - one.priority);
    return handlers.map((handler) => handler.getDisplayData());
  }
}
