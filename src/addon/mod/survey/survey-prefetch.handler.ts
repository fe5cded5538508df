import { inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AddonModSurveyProvider } from './survey.service';

export class AddonModSurveyPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModSurvey';
  readonly modName = 'survey';
  readonly component = AddonModSurveyProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files/;

  private readonly surveys = inject(AddonModSurveyProvider);

  invalidateContent(_moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.surveys.invalidateSurveyData(courseId, siteId);
  }

  protected async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    _single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const survey = await this.surveys.getSurvey(courseId, module.id, siteId);
    return this.getIntroFilesFromInstance(module, survey);
  }

  protected override async fetchContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<void> {
    await this.surveys.getQuestions(courseId, module.instance, siteId);
    await super.fetchContent(module, courseId, single, siteId);
  }
}
