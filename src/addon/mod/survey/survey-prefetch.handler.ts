/*
 * Prepares a survey for use without a network. readActivity reads its record and readContent its
 * questions, both through AddonModSurveyProvider, whose invalidation covers the two kinds of data
 * together.
 */
import { inject } from '@angular/core';
import type { Activity } from '@contract/common';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { AddonModSurveyProvider } from './survey.service';

export class AddonModSurveyPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModSurvey';
  readonly modName = 'survey';
  readonly component = AddonModSurveyProvider.COMPONENT;
  /**
   * The pattern has no anchors, so a name that merely contains one of the words fits too, such as
   * introfiles.
   */
  readonly updatesNames = /configuration|.*files/;

  private readonly surveys = inject(AddonModSurveyProvider);

  invalidateContent(_moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.surveys.invalidateSurveyData(courseId, siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Activity> {
    return this.surveys.getSurvey(courseId, id, siteId);
  }

  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    // Nothing is returned: the reading itself is what counts.
    await this.surveys.getQuestions(courseId, module.instance, siteId);
  }
}
