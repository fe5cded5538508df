/*
 * Turns an address of `create.php` with a numeric `wid` into a single action that opens
 * `AddonModWikiEditPage`. The parameters are read when the actions are asked for; the navigation
 * waits until the action is called with a site.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { findCourseId } from '@core/course/links/module-index-link-handler';

/** Opens addresses that make a page: links to one that nobody has written yet. */
export class AddonModWikiCreateLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModWikiCreateLinkHandler';
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModWiki';
  readonly pattern = /\/mod\/wiki\/create\.php.*[?&]wid=\d+/;

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] {
    // `parseInt` gives `NaN` for a missing `group` or `uid`, and `|| 0` makes that 0:
    // `?wid=5&title=Toads` leads to wiki 5, group 0, user 0.
    const place = {
      courseId: findCourseId(params, courseId),
      wikiId: parseInt(params['wid'], 10),
      groupId: parseInt(params['group'], 10) || 0,
      userId: parseInt(params['uid'], 10) || 0,
      pageTitle: params['title'] ?? '',
    };
    return [{ action: (siteId, navCtrl) => this.linksHelper.goInSite(navCtrl, 'AddonModWikiEditPage', place, siteId) }];
  }
}
