/*
 * Downloads a quiz together with what its attempts contain. The quiz is read first, because its
 * settings decide whether an attempt is opened at all. Then the questions of the open attempt and
 * the feedback and reviews of finished ones are gathered as markup, in which the files to fetch
 * are looked for in one go.
 */
import { inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { findMarkup } from '@core/question/question-texts';
import { AddonModQuizHelperProvider, type QuizOpenAttempt } from './quiz-helper.service';
import type { QuizRecord } from './quiz.records';
import { AddonModQuizProvider } from './quiz.service';

/**
 * A quiz that may be taken without a network needs an attempt for that. When the user downloads this quiz, one is begun;
 * the download of a whole course begins none, and neither does that of a quiz whose clock would run from then on.
 */
export class AddonModQuizPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModQuiz';
  readonly modName = 'quiz';
  readonly component = AddonModQuizProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|grades|gradeitems|attempts/;

  private readonly helper = inject(AddonModQuizHelperProvider);
  private readonly quizzes = inject(AddonModQuizProvider);

  /**
   * Both ids go unused: the quiz service is told only the site, so this is not limited to one
   * quiz.
   */
  invalidateContent(_moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    return this.quizzes.invalidateContent(siteId);
  }

  protected readActivity({ instance }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<QuizRecord> {
    return this.quizzes.getQuiz(courseId, instance, siteId);
  }

  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
    single: boolean,
  ): Promise<void> {
    const quiz = await this.readActivity(module, courseId, siteId);
    const open = await this.openAttempt(quiz, siteId, single);
    const markup = [
      ...(open ? await this.readOpen(quiz, open, siteId) : []),
      ...(await this.readFinished(quiz, siteId)),
    ];
    const files = this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(markup.join(''));
    // Files are queued under the id of the course module, not that of the quiz, as prepareOffline
    // does with quiz.coursemodule.
    await this.filepool.addFilesToQueue(siteId, files, this.component, module.id);
    await Promise.all([this.quizzes.getAccess(quiz.id, undefined, siteId), this.quizzes.getBestGrade(quiz.id, siteId)]);
  }

  /** The questions of an attempt that goes on without a network. Answers their markup. */
  private async readOpen(quiz: QuizRecord, open: QuizOpenAttempt, siteId: string): Promise<string[]> {
    const { attempt, preflightData } = open;
    const others = await this.helper.prepareOffline(quiz, open, siteId);
    // Has to come after prepareOffline, since the site takes the page read last for the learner's
    // place. With pages 0 to 3 and currentpage 1, pages 0, 2 and 3 are read first, then 1.
    const current = await this.quizzes.getPage(quiz, attempt, attempt.currentpage, preflightData, siteId);
    await this.helper.readState(quiz, attempt, siteId);
    return [...others, ...current.questions].map(findMarkup);
  }

  /** What the learner has reached, and what may be read of it again. Answers the markup. */
  private async readFinished(quiz: QuizRecord, siteId: string): Promise<string[]> {
    const attempts = await this.quizzes.getAttempts(quiz.id, siteId);
    const canReview = await this.helper.canReview(quiz, siteId);
    const finished = attempts.filter(({ state }) => state === AddonModQuizProvider.ATTEMPT_FINISHED);
    const texts = finished.map(async (attempt) => {
      const feedback = await this.helper.getFeedback(quiz, attempt, siteId);
      // Without the right to review, no review is requested and the empty list leaves just the
      // feedback.
      const { questions } = canReview ? (await this.helper.getReview(attempt.id, siteId)).review : { questions: [] };
      return [feedback, ...questions.map(findMarkup)];
    });
    // One failed reading rejects the whole, and with it readContent.
    return (await Promise.all(texts)).flat();
  }

  private async openAttempt(quiz: QuizRecord, siteId: string, single: boolean): Promise<QuizOpenAttempt | undefined> {
    const unfinished = this.helper.findUnfinished(await this.quizzes.getAttempts(quiz.id, siteId));
    const { canattempt, preventMessages, preflightrules } = await this.quizzes.getAccess(
      quiz.id,
      unfinished?.id,
      siteId,
    );
    const mayBegin = single && canattempt && !preventMessages.length && !quiz.timelimit;
    // An unfinished attempt skips the conditions of mayBegin: with a timelimit of 600 none is
    // begun, yet a running one is still taken up when the quiz is downloaded singly. In a course
    // download that happens only where no preflight rules are listed.
    const isMeant =
      quiz.allowoffline && !quiz.isSequential && (unfinished ? single || !preflightrules.length : mayBegin);
    // The helper looks up the unfinished attempt again itself, and gives undefined when the user
    // closes the form, so readContent has to cope with having none.
    return isMeant ? this.helper.openAttempt(quiz, { prefetch: true, siteId }) : undefined;
  }
}
