import { inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AddonModChoiceProvider } from './choice.service';

export class AddonModChoicePrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModChoice';
  readonly modName = 'choice';
  readonly component = AddonModChoiceProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|answers/;

  private readonly choices = inject(AddonModChoiceProvider);

  invalidateContent(_moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.choices.invalidateContent(courseId, siteId);
  }

  protected async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    _single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const choice = await this.choices.getChoice(courseId, module.id, siteId);
    return this.getIntroFilesFromInstance(module, choice);
  }

  protected override async fetchContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<void> {
    const choice = await this.choices.getChoice(courseId, module.id, siteId);
    await Promise.all([this.choices.getOptions(choice, siteId), this.choices.getResults(choice, siteId)]);
    await super.fetchContent(module, courseId, single, siteId);
  }
}
