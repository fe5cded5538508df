import type { SiteComment } from '@contract/comments';

/** Comments on an item of an activity. `instanceId` is the id of its course module. */
export abstract class CoreCommentsProvider {
  abstract getComments(
    contextLevel: 'module',
    instanceId: number,
    component: string,
    itemId: number,
    area: string,
    page?: number,
    siteId?: string,
  ): Promise<SiteComment[]>;

  /** The next `getComments` asks the site again. */
  abstract invalidateCommentsData(
    contextLevel: 'module',
    instanceId: number,
    component: string,
    itemId: number,
    area: string,
    page?: number,
    siteId?: string,
  ): Promise<void>;

  /** The same for all items of the activity. */
  abstract invalidateCommentsByInstance(contextLevel: 'module', instanceId: number, siteId?: string): Promise<void>;
}
