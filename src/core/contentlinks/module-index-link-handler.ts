import { inject } from '@angular/core';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from './content-links.records';
import { CoreLinkHandlerBase } from './link-handler-base';

/**
 * Opens addresses of an activity's page on the site as the activity:
 *
 *     new CoreModuleIndexLinkHandlerBase('AddonModBook', 'book')
 */
export class CoreModuleIndexLinkHandlerBase extends CoreLinkHandlerBase {
  readonly name: string;
  readonly pattern: RegExp;
  override readonly featureName: string;

  protected readonly courseHelper = inject(CoreCourseHelperProvider);

  /** @param page that of the site */
  constructor(addonName: string, modName: string, page = 'view.php') {
    super();
    this.name = `${addonName}LinkHandler`;
    this.pattern = new RegExp(`/mod/${modName}/${page.replace('.', '\\.')}.*[?&]id=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addonName}`;
  }

  getActions(
    _siteIds: readonly string[],
    url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] {
    const course = courseId ?? (Number(params['courseid'] ?? params['cid']) || undefined);
    return [{ action: (siteId) => this.open(siteId, url, params, course) }];
  }

  protected async open(siteId: string, _url: string, params: CoreUrlParams, courseId?: number): Promise<void> {
    await this.courseHelper.navigateToModule(Number(params['id']), siteId, courseId);
  }
}
