/*
 * Reads a choice with its options and results through AddonModChoiceProvider, under the cache key
 * that the page's readings use too.
 */
import { inject } from '@angular/core';
import type { Activity } from '@contract/common';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { AddonModChoiceProvider } from './choice.service';

export class AddonModChoicePrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModChoice';
  readonly modName = 'choice';
  readonly component = AddonModChoiceProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|answers/;

  private readonly choices = inject(AddonModChoiceProvider);

  invalidateContent(_moduleId: number, courseId: number, siteId?: string): Promise<void> {
    // The cache key holds the course and no module, so the other choices of the course are read
    // anew as well.
    return this.choices.invalidateContent(courseId, siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Activity> {
    return this.choices.getChoice(courseId, id, siteId);
  }

  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    // The choice comes first, since the two readings after it take their id and course from it.
    const choice = await this.choices.getChoice(courseId, module.id, siteId);
    await Promise.all([this.choices.getOptions(choice, siteId), this.choices.getResults(choice, siteId)]);
  }
}
