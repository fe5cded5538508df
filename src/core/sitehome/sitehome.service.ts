import { Injectable, inject } from '@angular/core';
import type { Forum } from '@contract/forum';
import { CoreError } from '@core/services/error';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';

const FORUMS = 'CoreSiteHome:forums:';

/** The front page of a site, which is a course of its own. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeProvider {
  private readonly sites = inject(CoreSitesProvider);

  /** Whether the site has a front page to show. Answers without asking the site, since the main menu waits for it. */
  async isAvailable(siteId?: string): Promise<boolean> {
    return hasSiteHome(await this.sites.getSite(siteId));
  }

  /** Fails when the course has none. */
  async getNewsForum(courseId: number, siteId?: string): Promise<Forum> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [courseId] };
    const { forums } = await site.read('mod_forum_get_forums_by_courses', args, { cacheKey: FORUMS + courseId });
    const news = forums.find(({ type }) => type === 'news');
    if (!news) {
      throw new CoreError('local', '', 'notfound');
    }
    return news;
  }

  async invalidateNewsForum(courseId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(FORUMS + courseId);
  }
}

/** For a page that is drawn with it, at once. */
export function hasSiteHome(site: CoreSite): boolean {
  return site.getSiteHomeId() > 0 && site.wsAvailable('core_course_get_sections');
}
