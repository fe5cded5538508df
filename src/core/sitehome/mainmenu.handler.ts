import { inject } from '@angular/core';
import { CoreCoursesMyOverviewProvider } from '@core/courses/my-overview.service';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreSiteHomeProvider } from './sitehome.service';

/** The site home in the main menu, unless the course overview shows it. */
export class CoreSiteHomeMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'CoreSiteHome';
  readonly priority = 1200;

  private readonly overview = inject(CoreCoursesMyOverviewProvider);
  private readonly siteHome = inject(CoreSiteHomeProvider);

  async isEnabled(): Promise<boolean> {
    return !(await this.overview.isEnabled()) && this.siteHome.isAvailable();
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return {
      icon: 'home',
      title: 'core.sitehome.sitehome',
      page: 'CoreSiteHomeIndexPage',
      class: 'core-sitehome-handler',
    };
  }
}
