import { inject } from '@angular/core';
import type { Activity } from '@contract/common';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AddonModPageProvider } from './page.service';

export class AddonModPagePrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModPage';
  readonly modName = 'page';
  readonly component = AddonModPageProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files/;

  private readonly pages = inject(AddonModPageProvider);

  /** The page's own files, each time that it opens. */
  download(module: CoreCourseModuleRecord, courseId: number, siteId?: string): Promise<void> {
    return this.prefetch(module, courseId, true, siteId);
  }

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

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    // Without the course: what that knows of the module has no files.
    const { contents = [] } = await this.courseProvider.getModule(module.id, undefined, false, siteId);
    return [...(await super.findFiles(module, courseId, single, siteId)), ...contents];
  }
}
