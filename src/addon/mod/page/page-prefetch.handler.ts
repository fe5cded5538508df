import { inject } from '@angular/core';
import type { Activity } from '@contract/common';
import { CoreCourseContentPrefetchBase } from '@core/course/content-prefetch-base';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { AddonModPageProvider } from './page.service';

export class AddonModPagePrefetchHandler extends CoreCourseContentPrefetchBase {
  readonly name = 'AddonModPage';
  readonly modName = 'page';
  readonly component = AddonModPageProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files/;

  private readonly pages = inject(AddonModPageProvider);

  invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.pages.invalidateContent(moduleId, courseId, siteId);
  }

  /** The description is no reason to go without the page. */
  protected readActivity(
    { id }: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<Activity | undefined> {
    return this.pages.getPageData(courseId, id, siteId).catch(() => undefined);
  }
}
