import { computed, inject } from '@angular/core';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';

/** What is new, in the main menu, with the number of unread notifications. */
export class AddonNotificationsMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'AddonNotifications';
  readonly priority = 700;

  private readonly counters = inject(CoreUnreadCounters);
  private readonly sites = inject(CoreSitesProvider);

  constructor() {
    this.counters.register(this.name);
  }

  isEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_notification_get_notifications') ?? false;
  }

  getDisplayData(): CoreMainMenuDisplayData {
    const siteId = this.sites.getCurrentSiteId();
    return {
      icon: 'notifications',
      title: 'addon.notifications.notifications',
      page: 'AddonNotificationsListPage',
      class: 'addon-notifications-handler',
      showBadge: true,
      badge: computed(() => String(this.counters.count(siteId, this.name) || '')),
    };
  }
}
