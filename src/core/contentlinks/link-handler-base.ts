import type { CoreContentLinksHandler, CoreContentLinksHandlerAction, CoreUrlParams } from './content-links.records';

/** The base of link handlers. They apply to every address that matches their pattern, unless they say otherwise. */
export abstract class CoreLinkHandlerBase implements CoreContentLinksHandler {
  abstract readonly name: string;
  abstract readonly pattern: RegExp;
  readonly featureName?: string;

  abstract getActions(
    siteIds: readonly string[],
    url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] | Promise<readonly CoreContentLinksHandlerAction[]>;

  isEnabled(siteId: string, url: string, params: CoreUrlParams, courseId?: number): boolean | Promise<boolean>;
  isEnabled(): boolean | Promise<boolean> {
    return true;
  }
}
