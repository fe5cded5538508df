/*
 * Leads the address of the user's own page to the course overview by way of the login helper. The
 * link is handled only while the page registry has that page.
 */
import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CorePageRegistry } from '@core/navigation/page-registry';

const OVERVIEW_PAGE = 'CoreCoursesMyOverviewPage';

/** Opens the address of the user's own page on the site. */
export class CoreCoursesMyOverviewLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'CoreCoursesMyOverviewLinkHandler';
  override readonly featureName = 'CoreMainMenuDelegate_CoreCourses';
  /**
   * The address has to end here: "/my" and "/my/" match, "/my/index.php" and "/my/?a=1" do not.
   */
  readonly pattern = /\/my\/?$/;

  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly pages = inject(CorePageRegistry);

  getActions(): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId) => this.loginHelper.redirect(OVERVIEW_PAGE, undefined, siteId) }];
  }

  override isEnabled(): boolean {
    return this.pages.has(OVERVIEW_PAGE);
  }
}
