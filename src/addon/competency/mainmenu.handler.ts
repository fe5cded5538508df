/*
 * Adds a main menu entry that opens the plan list, provided there is a current site and it offers
 * the web service for reading plans. No userId is handed to the page, which therefore lists the
 * plans of the signed-in user.
 */
import { inject } from '@angular/core';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** The own learning plans in the main menu. */
export class AddonCompetencyMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'AddonCompetency';
  readonly priority = 300;

  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_competency_get_plans') ?? false;
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return {
      icon: 'map',
      title: 'addon.competency.myplans',
      page: 'AddonCompetencyPlanListPage',
      class: 'addon-competency-handler',
    };
  }
}
