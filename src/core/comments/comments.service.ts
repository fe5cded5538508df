import { Injectable, inject, signal } from '@angular/core';
import type { SiteComment } from '@contract/comments';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** Comments on an item of an activity. `instanceId` is the id of its course module. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsProvider {
  /** How often comments were to be read anew, for what shows them. */
  readonly renewals = signal(0);

  private readonly sites = inject(CoreSitesProvider);

  /** With those of all later pages: the newest may stand on the last one. */
  async getComments(
    contextlevel: 'module',
    instanceid: number,
    component: string,
    itemid: number,
    area: string,
    page = 0,
    siteId?: string,
  ): Promise<SiteComment[]> {
    const site = await this.sites.getSite(siteId);
    const cacheKey = itemKey(contextlevel, instanceid, component, itemid, area, page);
    const item = { contextlevel, instanceid, component, itemid, area };
    const found: SiteComment[] = [];
    for (let next = page; ; next++) {
      const { comments, total } = await site.read('core_comment_get_comments', { ...item, page: next }, { cacheKey });
      found.push(...comments);
      if (!comments.length || found.length >= total) {
        return found;
      }
    }
  }

  /** How many there are, without reading them all. */
  async countComments(
    contextlevel: 'module',
    instanceid: number,
    component: string,
    itemid: number,
    area: string,
    page = 0,
  ): Promise<number> {
    const site = await this.sites.getSite();
    const cacheKey = itemKey(contextlevel, instanceid, component, itemid, area, page);
    const item = { contextlevel, instanceid, component, itemid, area, page };
    return (await site.read('core_comment_get_comments', item, { cacheKey })).total;
  }

  /** The next call asks the site again. */
  async invalidateCommentsData(
    contextLevel: 'module',
    instanceId: number,
    component: string,
    itemId: number,
    area: string,
    page = 0,
    siteId?: string,
  ): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(itemKey(contextLevel, instanceId, component, itemId, area, page));
    this.renewals.update((count) => count + 1);
  }

  /** The same for all items of the activity. */
  async invalidateCommentsByInstance(contextLevel: 'module', instanceId: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKeyStartingWith(instanceKey(contextLevel, instanceId));
    this.renewals.update((count) => count + 1);
  }
}

function instanceKey(contextLevel: string, instanceId: number): string {
  return `CoreComments:${contextLevel}:${instanceId}:`;
}

function itemKey(
  contextLevel: string,
  instanceId: number,
  component: string,
  itemId: number,
  area: string,
  page: number,
): string {
  return `${instanceKey(contextLevel, instanceId)}${component}:${itemId}:${area}:${page}`;
}
