import { inject } from '@angular/core';
import type { Lesson } from '@contract/lesson';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AddonModLessonPasswordPrompt } from './lesson-password-prompt.service';
import { AddonModLessonProvider } from './lesson.service';

/** The password is asked for when the user downloads this lesson; the download of a whole course asks nothing. */
export class AddonModLessonPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModLesson';
  readonly modName = 'lesson';
  readonly component = AddonModLessonProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|pages|answers|grades/;

  private readonly lessons = inject(AddonModLessonProvider);
  private readonly prompt = inject(AddonModLessonPasswordPrompt);

  invalidateContent(_moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.lessons.invalidateLessonData(courseId, undefined, siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Lesson> {
    return this.lessons.fetchLessonOfModule(courseId, id, siteId);
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const { mediaFile } = await this.readActivity(module, courseId, siteId);
    return [...(await super.findFiles(module, courseId, single, siteId)), ...(mediaFile ? [mediaFile] : [])];
  }

  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
    single: boolean,
  ): Promise<void> {
    const lesson = await this.readActivity(module, courseId, siteId);
    await this.lessons.invalidateLessonData(courseId, lesson.id, siteId);
    const { askPassword, canViewReports } = await this.lessons.fetchAccessSummary(lesson, siteId);
    if (askPassword && single) {
      await this.prompt.ask(lesson.id, siteId);
    } else if (askPassword) {
      return;
    }
    const data = await this.lessons.fetchOfflineData(lesson.id, siteId);
    const markup = data?.pages.flatMap(({ pagecontent, answers }) => [
      pagecontent,
      ...answers.map(({ response }) => response),
    ]);
    const files = this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(markup?.join('') ?? '');
    await this.filepool.addFilesToQueue(siteId, files, this.component, module.id);
    await (lesson.displayMenu && this.lessons.fetchMenuPages(lesson.id, siteId));
    await (canViewReports && this.lessons.fetchReportOverview(lesson.id, 0, siteId));
  }
}
