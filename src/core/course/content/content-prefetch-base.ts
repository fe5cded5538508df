import type { Activity, SiteFile } from '@contract/common';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { CoreError } from '@core/services/error';
import type { CoreDownloadableFile } from '@core/services/files.records';
import type { CoreCourseContentProvider } from './content-provider';

/** The base for activities that are mainly files: those that the site lists as the `contents` of the module. */
export abstract class CoreCourseContentPrefetchBase extends CoreCourseModulePrefetchBase {
  readonly updatesNames = /configuration|.*files/;

  protected abstract readonly activities: Pick<CoreCourseContentProvider, 'getRecord' | 'invalidateContent'>;
  /** Whether its screen has nothing to show without the record. Else the description is no reason to go without files. */
  protected readonly needsRecord: boolean = true;

  /** For the activity's screen, which has its files stored each time that it opens. */
  download(module: CoreCourseModuleRecord, courseId: number, siteId?: string): Promise<void> {
    return this.prefetch(module, courseId, true, siteId);
  }

  invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.activities.invalidateContent(moduleId, courseId, siteId);
  }

  protected async readActivity(
    { id }: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<Activity | undefined> {
    try {
      return await this.activities.getRecord(courseId, id, siteId);
    } catch (error) {
      if (this.needsRecord && !(error instanceof CoreError && error.kind === 'notoffered')) {
        throw error;
      }
      return undefined;
    }
  }

  /**
   * Whether the files refer to each other. They then lie in one folder, which `getPackageDirUrlByUrl` of the file pool
   * finds by the module's `url`.
   */
  protected isPackage(contents: readonly SiteFile[]): boolean;
  protected isPackage(): boolean {
    return false;
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const contents = await this.readContents(module, siteId);
    return [...(await super.findFiles(module, courseId, single, siteId)), ...contents];
  }

  protected override async storeFiles(
    module: CoreCourseModuleRecord,
    files: readonly CoreDownloadableFile[],
    siteId: string,
  ): Promise<void> {
    const contents = await this.readContents(module, siteId);
    if (!this.isPackage(contents)) {
      return super.storeFiles(module, files, siteId);
    }
    const addresses = new Set(contents.map(({ fileurl }) => fileurl));
    const others = files.filter(({ fileurl }) => !addresses.has(fileurl));
    await super.storeFiles(module, others, siteId);
    await this.filepool.downloadPackage(siteId, module.url!, contents, this.component, module.id);
  }

  /** Without the course: what that knows of the module has no files. */
  private async readContents({ id }: CoreCourseModuleRecord, siteId: string): Promise<readonly SiteFile[]> {
    return (await this.courseProvider.getModule(id, undefined, false, siteId)).contents ?? [];
  }
}
