/*
 * Downloads a lesson so that it can be opened without a network. It reads the lesson, drops its
 * cached answers, settles the password, and then reads the offline data and, for those who may
 * view reports, the report of each learner. Files named in the markup of all that are queued last.
 * Many results are not used here: the calls are made so that their answers are kept for later.
 */
import { inject } from '@angular/core';
import type { Lesson } from '@contract/lesson';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { CoreLangProvider } from '@core/lang/lang.service';
import { findMarkup } from '@core/question/question-texts';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { inLines } from '@core/services/in-lines';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonModLessonPasswordPrompt } from './lesson-password-prompt.service';
import type { AddonModLessonRetakeData } from './lesson.records';
import { AddonModLessonProvider } from './lesson.service';

/** Learners whose answers are asked for at the same time. */
const LINES = 4;

/** The password is asked for when the user downloads this lesson; that of a whole course names the lesson. */
export class AddonModLessonPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModLesson';
  readonly modName = 'lesson';
  readonly component = AddonModLessonProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|pages|answers|grades/;

  private readonly groups = inject(CoreGroupsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly lessons = inject(AddonModLessonProvider);
  private readonly prompt = inject(AddonModLessonPasswordPrompt);
  private readonly users = inject(CoreUserProvider);

  /**
   * The module id is not the lesson's id, so only the course is named and no single lesson.
   */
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
    // The media file is a field of the lesson itself, so it is added to what the base class finds.
    const { mediaFile } = await this.readActivity(module, courseId, siteId);
    return [...(await super.findFiles(module, courseId, single, siteId)), ...(mediaFile ? [mediaFile] : [])];
  }

  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
    single: boolean,
  ): Promise<void> {
    // This comes first because the steps below need the lesson's own id, which the module record
    // does not give.
    const lesson = await this.readActivity(module, courseId, siteId);
    await this.lessons.invalidateLessonData(courseId, lesson.id, siteId);
    const { askPassword, canViewReports } = await this.lessons.fetchAccessSummary(lesson, siteId);
    // Thrown before anything is asked, so the download of a whole course does not stop at a
    // dialog.
    if (askPassword && !single) {
      const name = escapeHtml(lesson.name);
      throw new CoreError('local', this.lang.instant('addon.mod_lesson.passwordneeded', { name }));
    }
    // It has to come before the offline data, which is requested with the stored password. Closing
    // the dialog or a refused password throws, and the download ends here.
    await (askPassword && this.prompt.ask(lesson.id, siteId));
    // Undefined for a lesson that may not be played offline; the reports are still read then.
    const data = await this.lessons.fetchOfflineData(lesson.id, siteId);
    const retakes = canViewReports ? await this.readReports(lesson, siteId) : [];
    // Joined into one text, so that the embedded files of pages and reports are looked for in one
    // go.
    const markup = [...(data ? [data] : []), ...retakes].map(findMarkup).join('');
    const files = this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(markup);
    await this.filepool.addFilesToQueue(siteId, files, this.component, module.id);
    await (lesson.displayMenu && this.lessons.fetchMenuPages(lesson.id, siteId));
  }

  /** All that teachers read: how each group did, and what each learner answered. */
  private async readReports(
    { id, course, coursemodule }: Lesson,
    siteId: string,
  ): Promise<readonly AddonModLessonRetakeData[]> {
    const { groups } = await this.groups.getActivityGroupInfo(coursemodule, true, undefined, siteId);
    // The overviews are fetched only to be kept. One that fails rejects the whole download, unlike
    // a picture below.
    await Promise.all(groups.map((group) => this.lessons.fetchReportOverview(id, group.id, siteId)));
    // Group 0 stands for all participants, so this list has every learner, whatever their group.
    // Without an overview there is nobody to go through.
    const students = (await this.lessons.fetchReportOverview(id, 0, siteId))?.students ?? [];
    // The list does without a picture that does not come.
    const pictures = students.flatMap(({ profileimageurl }) => profileimageurl ?? []);
    await Promise.allSettled(pictures.map((address) => this.filepool.addToQueueByUrl(siteId, address)));
    const ids = students.map((student) => student.id);
    await this.users.prefetchProfiles(ids, course, siteId);
    const retakes: AddonModLessonRetakeData[] = [];
    // The tries of one learner are read one after another, so no more than four requests run at
    // once: ten learners with three tries each make 30 requests, four at a time. The retakes end
    // up in the order of arrival, which does not matter as only their markup is used.
    await inLines(students, LINES, async ({ id: userId, attempts }) => {
      for (const attempt of attempts) {
        retakes.push(await this.lessons.fetchUserRetake(id, attempt.try, userId, siteId));
      }
    });
    return retakes;
  }
}
