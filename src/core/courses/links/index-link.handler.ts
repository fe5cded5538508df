import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CoreCoursesProvider } from '../courses.service';

/** Opens addresses of the site's list of courses. */
export class CoreCoursesIndexLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'CoreCoursesIndexLinkHandler';
  override readonly featureName = 'CoreMainMenuDelegate_CoreCourses';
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
          const [page, pageParams] = this.choosePage(params['categoryid']);
          await this.loginHelper.redirect(page, pageParams, siteId);
        },
      },
    ];
  }

  private choosePage(category: string): [page: string, params?: CorePageParams] {
    if (!this.courses.isGetCoursesByFieldAvailable()) {
      return ['CoreCoursesMyCoursesPage'];
    }
    const categoryId = parseInt(category, 10);
    return isNaN(categoryId) ? ['CoreCoursesAvailableCoursesPage'] : ['CoreCoursesCategoriesPage', { categoryId }];
  }
}
