import type { CoreNavController } from '@core/navigation/nav-controller';

/** The query parameters of a tapped address. */
export type CoreUrlParams = Readonly<Record<string, string>>;

/** What a handler offers to do with an address. */
export interface CoreContentLinksHandlerAction {
  /** Translation key. */
  readonly message?: string;
  readonly icon?: string;
  /**
   * Every action that changes data names the question that the user answers first (a translation key). A link can
   * stand in anybody's message.
   */
  readonly question?: string;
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
