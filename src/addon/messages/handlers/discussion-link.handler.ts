/*
 * Turns a link to the messages address into the conversation page, when the link names exactly one
 * user besides the account's own. Both the check and the action go through `findOther`, so they
 * agree on whom the link means.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { AddonMessagesProvider } from '../messages.service';

/** Opens the address of a conversation. It names the other user, or both. */
export class AddonMessagesDiscussionLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonMessagesDiscussionLinkHandler';
  /**
   * One numeric parameter is enough to match here. The index handler's pattern excludes just these
   * addresses, so `?id=7` belongs to this handler and `?id=me` to the other.
   */
  readonly pattern = /\/message\/index\.php.*[?&](id|user1|user2)=\d+/;

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);
  private readonly messages = inject(AddonMessagesProvider);
  private readonly sites = inject(CoreSitesProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    return [
      {
        action: async (siteId, nav) => {
          const userId = await this.findOther(siteId, params);
          // The assertion rests on `isEnabled`, which turns down addresses without exactly one
          // other user.
          await this.linksHelper.goInSite(nav, 'AddonMessagesDiscussionPage', { userId: userId! }, siteId);
        },
      },
    ];
  }

  /** The conversations of others stay theirs. */
  override async isEnabled(siteId: string, _url: string, params: CoreUrlParams): Promise<boolean> {
    return (await this.messages.isPluginEnabled(siteId)) && (await this.findOther(siteId, params)) !== undefined;
  }

  private async findOther(siteId: string, { id, user1, user2 }: CoreUrlParams): Promise<number | undefined> {
    const own = (await this.sites.getSite(siteId)).getUserId();
    // A missing parameter is tested as the text "undefined" and drops out, as does `me`.
    const named = [id, user1, user2].filter((user) => /^\d+$/.test(user)).map(Number);
    const others = named.filter((user) => user !== own);
    // For account 5, `user1=5&user2=7` gives 7, while `user1=6&user2=7` leaves two and gives
    // undefined.
    return others.length === 1 ? others[0] : undefined;
  }
}
