/*
 * Turns an address of a forum discussion into an action that opens the discussion page in the app,
 * on the site that the action is run for.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';

/** Opens addresses of a discussion. */
export class AddonModForumDiscussionLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModForumDiscussionLinkHandler';
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModForum';
  readonly pattern = /\/mod\/forum\/discuss\.php.*[?&]d=\d+/;

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    { d }: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    // Parameters of an address are text, while the page gets a number: `discuss.php?d=42` leads to
    // `discussionId: 42`.
    const params = { discussionId: parseInt(d, 10) };
    return [
      {
        action: (siteId, navCtrl) => this.linksHelper.goInSite(navCtrl, 'AddonModForumDiscussionPage', params, siteId),
      },
    ];
  }
}
