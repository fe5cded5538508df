/*
 * Opens `AddonModWikiIndexPage` for addresses that name a page by its `pageid`. `getActions`
 * decides between page and map from the address alone and makes no request; once the action is
 * called, `open` looks up the rest and navigates.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseProvider } from '@core/course/course.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { AddonModWikiProvider } from './wiki.service';

/** Opens addresses of a page, and of the map on which it stands. */
export class AddonModWikiPageLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModWikiPageLinkHandler';
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModWiki';
  readonly pattern = /\/mod\/wiki\/(?:view|map)\.php.*[?&]pageid=\d+/;

  private readonly course = inject(CoreCourseProvider);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);
  private readonly wikis = inject(AddonModWikiProvider);

  getActions(
    _siteIds: readonly string[],
    url: string,
    { pageid }: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    // The pattern lets only `view.php` and `map.php` through, so whatever is not the map is the
    // page.
    const action = url.includes('/map.php') ? 'map' : 'page';
    return [{ action: (siteId, navCtrl) => this.open(parseInt(pageid, 10), action, siteId, navCtrl) }];
  }

  private async open(
    pageId: number,
    action: 'page' | 'map',
    siteId: string,
    navCtrl?: CoreNavController,
  ): Promise<void> {
    // Lookup and navigation both run inside the callback, so a failure of either reaches
    // `openWhenFound`, which also gets the key of a message.
    await this.linksHelper.openWhenFound(siteId, 'addon.mod_wiki.errorloadingpage', async () => {
      const { wikiid, groupid, userid, title } = await this.wikis.getPageContents(pageId, siteId);
      // The order is fixed: the page tells its `wikiid`, by which the module is found, and the
      // module tells the course. The address need not name a course.
      const module = await this.course.getModuleBasicInfoByInstance(wikiid, 'wiki', siteId);
      const place = { module, courseId: module.course, groupId: groupid, userId: userid };
      const params = { ...place, action, pageId, pageTitle: title };
      await this.linksHelper.goInSite(navCtrl, 'AddonModWikiIndexPage', params, siteId);
    });
  }
}
