/*
 * Turns a link to a single badge into an action that opens the badge page on the chosen site,
 * provided that the site offers badges.
 */
import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { AddonBadgesProvider } from './badges.service';

/** Opens the address of one badge, which has to be the user's own. */
export class AddonBadgesBadgeLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonBadgesBadgeLinkHandler';
  /**
   * Matches only when a `hash` parameter follows the path, since the page finds its badge by it.
   */
  readonly pattern = /\/badges\/badge\.php.*[?&]hash=/;

  private readonly badges = inject(AddonBadgesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    { hash }: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    // Without a `userId` the page takes the signed-in user, and course 0 stands for the whole
    // site.
    const params = { courseId: 0, badgeHash: hash };
    return [{ action: (siteId) => this.loginHelper.redirect('AddonBadgesIssuedBadgePage', params, siteId) }];
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return this.badges.isPluginEnabled(siteId);
  }
}
