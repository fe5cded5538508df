/*
 * Turns a link to the user's own badges into an action that opens the list of badges on the chosen
 * site, provided that the site offers badges.
 */
import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { AddonBadgesProvider } from './badges.service';

/** Opens the address of the own badges. */
export class AddonBadgesMyBadgesLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonBadgesMyBadgesLinkHandler';
  /**
   * Ends in the `name` of `AddonBadgesUserHandler`; a change to one has to be made to the other.
   */
  override readonly featureName = 'CoreUserDelegate_AddonBadges';
  readonly pattern = /\/badges\/mybadges\.php/;

  private readonly badges = inject(AddonBadgesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);

  getActions(): readonly CoreContentLinksHandlerAction[] {
    // No parameters are needed: the page then falls back to the signed-in user and the whole site.
    return [{ action: (siteId) => this.loginHelper.redirect('AddonBadgesUserBadgesPage', undefined, siteId) }];
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return this.badges.isPluginEnabled(siteId);
  }
}
