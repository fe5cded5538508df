import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { type CorePageParams, CorePageRegistry } from '@core/navigation/page-registry';
import { CoreCoursesProvider } from '../courses.service';

/** Opens addresses of the site's list of courses. */
export class CoreCoursesIndexLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'CoreCoursesIndexLinkHandler';
  override readonly featureName = 'CoreMainMenuDelegate_CoreCourses';
  readonly pattern = /\/course(\/|\/index\.php.*)?$/;

  private readonly courses = inject(CoreCoursesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly pages = inject(CorePageRegistry);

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

  private choosePage(category?: string): [page: string, params?: CorePageParams] {
    const page = category ? 'CoreCoursesCategoriesPage' : 'CoreCoursesAvailableCoursesPage';
    return this.courses.isGetCoursesByFieldAvailable() && this.pages.has(page)
      ? [page, category ? { categoryId: parseInt(category, 10) } : undefined]
      : ['CoreCoursesMyCoursesPage'];
  }
}
