/*
 * Turns a web address of the lesson report into a page of the app. The address gives a course
 * module id, which is looked up on the chosen site to get the course and the lesson; the presence
 * of a userid then decides between the page of one learner's retake and the report tab of the
 * lesson.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseProvider } from '@core/course/course.service';
import type { CoreNavController } from '@core/navigation/nav-controller';

/** Opens addresses of the report: that of one learner, or of all. */
export class AddonModLessonReportLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModLessonReportLinkHandler';
  /**
   * The id must follow "?" or "&" directly, so "report.php?userid=5" alone does not fit, while
   * "report.php?id=12&userid=5" does.
   */
  readonly pattern = /\/mod\/lesson\/report\.php.*[?&]id=\d+/;
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModLesson';

  private readonly course = inject(CoreCourseProvider);
  private readonly links = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId, navCtrl) => this.open(params, siteId, navCtrl) }];
  }

  private async open(params: CoreUrlParams, siteId: string, navCtrl?: CoreNavController): Promise<void> {
    // Lookup and navigation both run inside the callback, so a failure of either reaches the
    // helper.
    await this.links.openWhenFound(siteId, 'core.course.errorgetmodule', async () => {
      const module = await this.course.getModuleBasicInfo(Number(params['id']), siteId);
      const { course: courseId, instance: lessonId } = module;
      // An empty userid counts as none and leads to the report of all.
      if (params['userid']) {
        const place = {
          courseId,
          lessonId,
          userId: Number(params['userid']),
          retake: Number(params['try']) || undefined,
        };
        await this.links.goInSite(navCtrl, 'AddonModLessonUserRetakePage', place, siteId);
      } else {
        const opened = { module, courseId, action: 'report' };
        await this.links.goInSite(navCtrl, 'AddonModLessonIndexPage', opened, siteId);
      }
    });
  }
}
