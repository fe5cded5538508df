import type { Signal } from '@angular/core';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';

/** What the menu shows of a handler, as a tab or as a row of the More page. */
export interface CoreMainMenuDisplayData {
  readonly icon: string;
  /** Translation key. */
  readonly title: string;
  /** Navigation name of the page that the entry opens. */
  readonly page: CorePageName;
  readonly pageParams?: CorePageParams;
  readonly class: string;
  /** Whether the row has a place for a badge. */
  readonly showBadge?: boolean;
  /** Empty for no badge. */
  readonly badge?: Signal<string>;
  /** Whether the badge is still being worked out. */
  readonly loading?: Signal<boolean>;
}

export interface CoreMainMenuHandler extends CoreDelegateHandler {
  /** Higher ones come first. */
  readonly priority: number;
  /** Asked only after `isEnabled` has answered yes, so it may build on what that found out. */
  getDisplayData(): CoreMainMenuDisplayData;
}

export interface CoreMainMenuEntry extends CoreMainMenuDisplayData {
  readonly name: string;
  readonly priority: number;
}

/** A link that the site's administrator has added to the menu. */
export interface CoreMainMenuCustomItem {
  readonly url: string;
  /** "embedded", "app" or "inappbrowser"; anything else is a plain link. */
  readonly type: string;
  readonly label: string;
  readonly icon: string;
}
