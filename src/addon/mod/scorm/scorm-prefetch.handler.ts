/*
 * Fetches a package activity's data and files ahead of time, on top of the steps of the shared
 * base class. Both the content and the file list start from the same activity record, looked up by
 * course module. The two file methods share a convention: the archive is the last file of the
 * list, and it is stored differently from the files before it.
 */
import { inject } from '@angular/core';
import type { Scorm } from '@contract/scorm';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { listAttempts } from './scorm-rules';
import { AddonModScormProvider } from './scorm.service';

export class AddonModScormPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModScorm';
  readonly modName = 'scorm';
  readonly component = AddonModScormProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files/;

  private readonly scorms = inject(AddonModScormProvider);

  invalidateContent(_moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.scorms.invalidateContent(courseId, undefined, siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Scorm> {
    return this.scorms.getScorm(courseId, id, siteId);
  }

  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const scorm = await this.readActivity(module, courseId, siteId);
    // Has to finish before the reads below begin, or these could be answered with old data.
    await this.scorms.invalidateAllScormData(scorm.id, siteId);
    // The list is sorted by number, so its end is the latest attempt of site or device. With no
    // attempts `last` is undefined, and only the data for a new attempt is read.
    const last = listAttempts(await this.scorms.getAttemptCount(scorm, siteId)).at(-1);
    await Promise.all([
      this.scorms.getNewUserData(scorm.id, siteId),
      last && this.scorms.getScormUserData(scorm.id, last.number, siteId),
    ]);
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const scorm = await this.readActivity(module, courseId, siteId);
    // The archive must stay at the end, because storeFiles takes it from there.
    return [...(await super.findFiles(module, courseId, single, siteId)), archiveOf(scorm)];
  }

  /** The package serves unpacked. */
  protected override async storeFiles(
    module: CoreCourseModuleRecord,
    files: readonly CoreDownloadableFile[],
    siteId: string,
  ): Promise<void> {
    // When nothing but the archive is listed, the base class gets an empty list.
    const archive = files.at(-1)!;
    await super.storeFiles(module, files.slice(0, -1), siteId);
    await this.filepool.downloadArchive(siteId, archive.fileurl, this.component, module.id);
  }
}

function archiveOf({ packageurl, packagesize }: Scorm): CoreDownloadableFile {
  return { fileurl: packageurl, filesize: packagesize, filename: 'package.zip', filepath: '/' };
}
