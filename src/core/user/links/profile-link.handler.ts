/*
 * Turns the web address of a user's profile into an action that opens CoreUserProfilePage, within
 * a course if the address names one.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';

/** Opens addresses of a profile, as seen from a course or not. */
export class CoreUserProfileLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'CoreUserProfileLinkHandler';
  readonly pattern = /\/user\/(view|profile)\.php.*[?&]id=\d+/;

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    { id, course }: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    // A missing course parses to NaN and course=0 to 0, and both become undefined. So
    // /user/profile.php?id=7 leads to userId 7 without a course.
    const params = { userId: parseInt(id, 10), courseId: parseInt(course, 10) || undefined };
    return [{ action: (siteId, navCtrl) => this.linksHelper.goInSite(navCtrl, 'CoreUserProfilePage', params, siteId) }];
  }
}
