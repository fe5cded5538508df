import type { CoreNavController } from '@core/navigation/nav-controller';

/** One thing that a tapped address can do. */
export interface CoreContentLinksAction {
  /** Translation key. */
  message?: string;
  icon?: string;
  /** The stored sites where it applies. */
  sites?: string[];
  action(siteId: string, navCtrl?: CoreNavController): void | Promise<void>;
}

export type CoreUrlParams = Readonly<Record<string, string>>;

export interface CoreContentLinksHandler {
  readonly name: string;
  /** Tested against the whole address. */
  readonly pattern?: RegExp;
  /** A site that disables this feature key switches the handler off there. */
  readonly featureName?: string;
  readonly priority?: number;
  getActions(
    siteIds: readonly string[],
    url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): CoreContentLinksAction[] | Promise<CoreContentLinksAction[]>;
  isEnabled?(siteId: string, url: string, params: CoreUrlParams, courseId?: number): boolean | Promise<boolean>;
}
