import type { CoreNavController } from '@core/navigation/nav-controller';

/** The query parameters of a tapped address. */
export type CoreUrlParams = Readonly<Record<string, string>>;

/** What the user answers before a link changes data. The link itself may say anything. */
export interface CoreContentLinksQuestion {
  /** Translation key: what happens then, as a verb. */
  readonly act: string;
  /** What it happens to, as its users know it. Markup. */
  readonly thing: string;
  /** Something is lost for good. */
  readonly isLoss?: boolean;
}

/** What a handler offers to do with an address. */
export interface CoreContentLinksHandlerAction {
  /** Translation key. */
  readonly message?: string;
  readonly icon?: string;
  /** Every action that changes data asks first. A link can stand in anybody's message. */
  question?(siteId: string): Promise<CoreContentLinksQuestion>;
  action(siteId: string, navCtrl?: CoreNavController): void | Promise<void>;
}

/** One thing that a tapped address can do. */
export interface CoreContentLinksAction {
  readonly message?: string;
  readonly icon?: string;
  /** The stored sites where it applies, the current one first. */
  readonly sites: readonly string[];
  /** Asks the user first when it changes data. Without a site id it works in the first of `sites`. */
  action(siteId?: string, navCtrl?: CoreNavController): Promise<void>;
}

/** Opens addresses of a site as pages of the app. Its methods are called for addresses that match the pattern. */
export interface CoreContentLinksHandler {
  readonly name: string;
  /** Searched in the whole address. */
  readonly pattern: RegExp;
  /** A site that disables this feature key switches the handler off there. */
  readonly featureName?: string;
  getActions(
    siteIds: readonly string[],
    url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] | Promise<readonly CoreContentLinksHandlerAction[]>;
  isEnabled(siteId: string, url: string, params: CoreUrlParams, courseId?: number): boolean | Promise<boolean>;
}
