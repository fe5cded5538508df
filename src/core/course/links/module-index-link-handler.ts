import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseHelperProvider } from '../course-helper.service';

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
  constructor(addonName: string, modName: string, page = 'view') {
    super();
    this.name = `${addonName}LinkHandler`;
    this.pattern = new RegExp(`/mod/${modName}/${page}\\.php.*[?&]id=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addonName}`;
  }

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId) => this.openModule(siteId, params, courseId) }];
  }

  protected async openModule(siteId: string, params: CoreUrlParams, courseId?: number): Promise<void> {
    await this.courseHelper.navigateToModule(parseInt(params['id'], 10), siteId, findCourseId(params, courseId));
  }
}

/** The one that is known, or that which the address names. */
export function findCourseId(params: CoreUrlParams, courseId?: number): number | undefined {
  return courseId ?? (parseInt(params['courseid'] ?? params['cid'], 10) || undefined);
}
