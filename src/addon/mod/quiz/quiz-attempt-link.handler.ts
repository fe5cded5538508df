/*
 * Turns a link to a quiz attempt or its review into a single action, whose target is chosen only
 * when it runs. The action resolves the module to its quiz, reads the attempts and looks for the
 * linked id among them. From there it goes to the site's own page, to the activity, or to one of
 * two app pages.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreCourseProvider } from '@core/course/course.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { AddonModQuizHelperProvider } from './quiz-helper.service';
import { AddonModQuizProvider } from './quiz.service';

/**
 * Opens addresses of an attempt and of its review, which name the activity too. An attempt that is not handed in opens as
 * the activity, from where the learner goes on with it. Those of other people open in the browser.
 */
export class AddonModQuizAttemptLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModQuizAttemptLinkHandler';
  /**
   * Both lookaheads start right after the question mark, so the order of the parameters is free:
   * review.php?cmid=7&attempt=42 matches as well as attempt=42&cmid=7. An address that lacks
   * either one is left alone.
   */
  readonly pattern = /\/mod\/quiz\/(?:attempt|review)\.php\?(?=.*\battempt=\d)(?=.*\bcmid=\d)/;
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModQuiz';

  private readonly course = inject(CoreCourseProvider);
  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly helper = inject(AddonModQuizHelperProvider);
  private readonly links = inject(CoreContentLinksHelperProvider);
  private readonly quizzes = inject(AddonModQuizProvider);

  getActions(
    _siteIds: readonly string[],
    url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId, navCtrl) => this.open(url, params, siteId, navCtrl) }];
  }

  private async open(url: string, params: CoreUrlParams, siteId: string, navCtrl?: CoreNavController): Promise<void> {
    // Parameters are text, while the ids below are compared with ===, where "42" would not equal
    // 42.
    const [attemptId, moduleId] = [params['attempt'], params['cmid']].map(Number);
    await this.links.openWhenFound(siteId, 'addon.mod_quiz.errorgetattempt', async () => {
      const { instance, course } = await this.course.getModuleBasicInfo(moduleId, siteId);
      const attempts = await this.quizzes.getAttempts(instance, siteId);
      if (!attempts.some(({ id }) => id === attemptId)) {
        await this.links.openOnSite(url, siteId);
      } else if (this.helper.findUnfinished(attempts)?.id === attemptId) {
        await this.courseHelper.navigateToModule(moduleId, siteId, course);
      } else {
        const page = url.includes('/review.php') ? 'AddonModQuizReviewPage' : 'AddonModQuizAttemptPage';
        // A missing page is tested as the text "undefined" and fails, so the key is left out
        // altogether; "2" gives { page: 2 }.
        const shown = /^\d+$/.test(params['page']) ? { page: Number(params['page']) } : {};
        await this.links.goInSite(navCtrl, page, { attemptId, quizId: instance, courseId: course, ...shown }, siteId);
      }
    });
  }
}
