/*
 * Offers the main menu an entry that opens the page with the grades of all courses. It is enabled
 * only while there is a current site that has the function for reading course grades; without a
 * site the answer is false.
 */
import { inject } from '@angular/core';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** The grades of all courses in the main menu. */
export class CoreGradesMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'CoreGrades';
  readonly priority = 400;

  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_grade_get_course_grades') ?? false;
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return {
      icon: 'stats',
      title: 'core.grades.grades',
      page: 'CoreGradesCoursesPage',
      class: 'core-grades-handler',
    };
  }
}
