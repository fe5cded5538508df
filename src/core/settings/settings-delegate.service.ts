import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreSettingsDisplayData, CoreSettingsHandler } from './settings.records';

/** The rows that features add to the list of settings. */
export abstract class CoreSettingsDelegate extends CoreDelegateBase<CoreSettingsHandler> {
  /** What the current site enables, highest priority first. Complete once `whenLoaded` has resolved. */
  abstract getHandlers(): readonly CoreSettingsDisplayData[];
}
