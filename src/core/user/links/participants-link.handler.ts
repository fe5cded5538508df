/*
 * Turns the web address of a course's participants list into an action that opens
 * CoreUserParticipantsPage. The pattern picks the addresses, getActions takes the course from the
 * id in the query, and the links helper is called only when the action runs.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { PARTICIPANTS_FEATURE } from '../participants/participants-option.handler';

/** Opens addresses of a course's list of participants. */
export class CoreUserParticipantsLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'CoreUserParticipantsLinkHandler';
  override readonly featureName = PARTICIPANTS_FEATURE;
  /** The address of a grade report ends in the same words. */
  readonly pattern = /(?<!\/report)\/user\/index\.php.*[?&]id=\d+/;

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    { id }: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    // Parameters of an address are text: /user/index.php?id=5 gives the page a courseId of 5.
    const params = { courseId: parseInt(id, 10) };
    return [
      { action: (siteId, navCtrl) => this.linksHelper.goInSite(navCtrl, 'CoreUserParticipantsPage', params, siteId) },
    ];
  }
}
