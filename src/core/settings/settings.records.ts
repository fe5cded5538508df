import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';

/** Adds a row to the list of settings. */
export interface CoreSettingsHandler extends CoreDelegateHandler {
  /** Higher ones come first. */
  readonly priority: number;
  getDisplayData(): CoreSettingsDisplayData;
}

export interface CoreSettingsDisplayData {
  readonly icon?: string;
  /** Translation key. */
  readonly title: string;
  /** Navigation name of the page that the row opens. */
  readonly page: CorePageName;
  readonly params?: CorePageParams;
  readonly class: string;
}
