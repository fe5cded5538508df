/*
 * Offers a calendar entry to the main menu: whether it shows depends on what the current site
 * offers, while its icon, title and page are fixed.
 */
import { inject } from '@angular/core';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

export class AddonCalendarMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'AddonCalendar';
  readonly priority = 400;

  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    // Without a current site the chain yields undefined, which becomes false.
    return this.sites.getCurrentSite()?.wsAvailable('core_calendar_get_calendar_events') ?? false;
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return {
      icon: 'calendar',
      title: 'addon.calendar.calendar',
      page: 'AddonCalendarListPage',
      class: 'addon-calendar-handler',
    };
  }
}
