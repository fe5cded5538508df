import { Injectable, inject } from '@angular/core';
import type { Activity } from '@contract/common';
import { CoreCourseProvider } from '@core/course/course.service';
import { findActivity } from '@core/course/find-activity';
import { settleAll } from '@core/services/settle-all';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** The page activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModPageProvider {
  static readonly COMPONENT = 'AddonModPage';

  private readonly course = inject(CoreCourseProvider);
  private readonly sites = inject(CoreSitesProvider);

  /** Without the site's record of a page its module stands in, so that every site will do. */
  isPluginEnabled(): boolean {
    return this.sites.getCurrentSite()?.canDownloadFiles() ?? false;
  }

  isGetPageWSAvailable(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('mod_page_get_pages_by_courses') ?? false;
  }

  async getPageData(courseId: number, moduleId: number, siteId?: string): Promise<Activity> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [courseId] };
    const { pages } = await site.read('mod_page_get_pages_by_courses', args, { cacheKey: pagesKey(courseId) });
    return findActivity(pages, moduleId);
  }

  /** The next reading asks the site for the page and its list of files. */
  async invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await settleAll([site.invalidateWsCacheForKey(pagesKey(courseId)), this.course.invalidateModule(moduleId, siteId)]);
  }

  async logView(pageid: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_page_log_view', { pageid });
  }
}

function pagesKey(courseId: number): string {
  return `AddonModPage:pages:${courseId}`;
}
