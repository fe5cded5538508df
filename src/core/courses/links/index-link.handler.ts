/*
 * Sends addresses of the course list to one of three pages through the login helper. The page is
 * chosen when the action runs, from what the current site offers at that moment and from the
 * category in the address.
 */
import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import type { CorePagePlace } from '@core/navigation/pages';
import { CoreCoursesProvider } from '../courses.service';

/** Opens addresses of the site's list of courses. */
export class CoreCoursesIndexLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'CoreCoursesIndexLinkHandler';
  override readonly featureName = 'CoreMainMenuDelegate_CoreCourses';
  /**
   * Matches "/course", "/course/" and "/course/index.php?categoryid=3", but not
   * "/course/view.php?id=3".
   */
  readonly pattern = /\/course(\/|\/index\.php.*)?$/;

  private readonly courses = inject(CoreCoursesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          const page = this.choosePage(params['categoryid']);
          await this.loginHelper.redirect(page.name, page.params, siteId);
        },
      },
    ];
  }

  private choosePage(category: string): CorePagePlace {
    if (!this.courses.isGetCoursesByFieldAvailable()) {
      return { name: 'CoreCoursesMyCoursesPage', params: {} };
    }
    const categoryId = parseInt(category, 10);
    // Without a category the parsed value is NaN and the list of available courses opens. "3"
    // gives `{ categoryId: 3 }`, and "0" is a number too, so it opens the categories.
    return isNaN(categoryId)
      ? { name: 'CoreCoursesAvailableCoursesPage', params: {} }
      : { name: 'CoreCoursesCategoriesPage', params: { categoryId } };
  }
}
