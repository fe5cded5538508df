/*
 * Provides the main menu entry for the courses. `isEnabled` stores whether the site has an
 * overview, and `getDisplayData`, which cannot wait for an answer, chooses by that stored value.
 * So `isEnabled` has to be finished first.
 */
import { inject } from '@angular/core';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreCoursesProvider } from './courses.service';
import { CoreCoursesMyOverviewProvider } from './my-overview.service';

/** The courses in the main menu: their overview, where the site has one, else the list. */
export class CoreCoursesMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'CoreCourses';
  readonly priority = 1100;

  private readonly courses = inject(CoreCoursesProvider);
  private readonly overview = inject(CoreCoursesMyOverviewProvider);
  /**
   * Until `isEnabled` has its answer this is false, and the entry would be that of the list.
   */
  private isOverviewEnabled = false;

  async isEnabled(): Promise<boolean> {
    this.isOverviewEnabled = await this.overview.isEnabled();
    // With an overview the entry stays even if the site has switched off the list of courses.
    return this.isOverviewEnabled || !this.courses.isMyCoursesDisabledInSite();
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.isOverviewEnabled
      ? {
          icon: 'home',
          title: 'core.courses.courseoverview',
          page: 'CoreCoursesMyOverviewPage',
          class: 'core-courseoverview-handler',
        }
      : {
          icon: 'fa-graduation-cap',
          title: 'core.courses.mycourses',
          page: 'CoreCoursesMyCoursesPage',
          class: 'core-mycourses-handler',
        };
  }
}
