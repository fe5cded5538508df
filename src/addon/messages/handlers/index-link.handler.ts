/*
 * Sends a messages address without a numeric user to the list of conversations in the site of the
 * link.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { AddonMessagesProvider } from '../messages.service';

/** Opens the address of the messages, when it names nobody. */
export class AddonMessagesIndexLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonMessagesIndexLinkHandler';
  /**
   * The lookahead refuses an address as soon as one of the three parameters has a digit after the
   * equals sign. `?id=me` has none and still opens the list.
   */
  readonly pattern = /\/message\/index\.php(?!.*[?&](id|user1|user2)=\d+)/;

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);
  private readonly messages = inject(AddonMessagesProvider);

  getActions(): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId, nav) => this.linksHelper.goInSite(nav, 'AddonMessagesIndexPage', undefined, siteId) }];
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return this.messages.isPluginEnabled(siteId);
  }
}
