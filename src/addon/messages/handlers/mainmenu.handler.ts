/*
 * Describes the main menu entry and feeds its badge from the shared unread counters. The handler
 * only registers its name and reads the count; it never asks the site for it.
 */
import { computed, inject } from '@angular/core';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';

/** The messages in the main menu, with the number of conversations that hold something new. */
export class AddonMessagesMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'AddonMessages';
  readonly priority = 800;

  private readonly counters = inject(CoreUnreadCounters);
  private readonly sites = inject(CoreSitesProvider);

  constructor() {
    // The badge reads the counter under this same name, so the two have to stay equal.
    this.counters.register(this.name);
  }

  isEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_message_get_conversations') ?? false;
  }

  getDisplayData(): CoreMainMenuDisplayData {
    // The site is fixed here, outside `computed`, so the badge keeps to this site's count. A count
    // of 0 becomes an empty text, not "0".
    const siteId = this.sites.getCurrentSiteId();
    return {
      icon: 'chatbubbles',
      title: 'addon.messages.messages',
      page: 'AddonMessagesIndexPage',
      class: 'addon-messages-handler',
      showBadge: true,
      badge: computed(() => String(this.counters.count(siteId, this.name) || '')),
    };
  }
}
