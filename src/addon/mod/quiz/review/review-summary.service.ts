/*
 * Turns a reviewed attempt into the texts shown above its questions. The describe method settles
 * state and times itself and adds marks and grade from describeGrade only if the quiz shows a
 * grade column. Numbers are formatted by the quiz service with the quiz's own decimal places.
 */
import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import type { QuizRecord } from '../quiz.records';
import { AddonModQuizProvider, type QuizAttemptReview } from '../quiz.service';

/** What the review says of the whole attempt. What is missing or empty does not show. */
export interface QuizReviewSummary {
  readonly readableState: string;
  readonly showCompleted?: boolean;
  readonly timeTaken?: string;
  /** By how much the time limit was passed. */
  readonly overTime?: string;
  /**
   * Empty when the quiz's grade and its sum of marks have the same maximum, as the grade would
   * then only repeat it.
   */
  readonly readableMark?: string;
  readonly readableGrade?: string;
  readonly additionalData?: QuizAttemptReview['additionaldata'];
}

/** Seconds that nobody is blamed for. */
const ALLOWANCE = 60;

@Injectable({ providedIn: 'root' })
export class AddonModQuizReviewSummary {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly quizzes = inject(AddonModQuizProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly time = inject(CoreTimeUtilsProvider);

  describe(quiz: QuizRecord, review: QuizAttemptReview): QuizReviewSummary {
    const { state, timestart, timefinish } = review.attempt;
    const readableState = this.quizzes.getAttemptReadableStateName(state);
    // Until the attempt is finished only its state is told; times and grades are left out.
    if (state !== AddonModQuizProvider.ATTEMPT_FINISHED) {
      return { readableState };
    }
    const taken = timefinish - timestart;
    // The allowance decides whether to speak of overtime but is not deducted from it: with a limit
    // of 600, 660 seconds pass silently, while 661 are reported as 61 over.
    const isOver = quiz.timelimit > 0 && taken > quiz.timelimit + ALLOWANCE;
    return {
      readableState,
      showCompleted: true,
      timeTaken: taken ? this.time.formatTime(taken) : '',
      overTime: isOver ? this.time.formatTime(taken - quiz.timelimit) : '',
      ...(quiz.showGradeColumn && this.describeGrade(quiz, review)),
      additionalData: review.additionaldata.map(({ title, content }) => ({
        title,
        content: this.domUtils.removeElementFromHtml(content, '.helptooltip'),
      })),
    };
  }

  private describeGrade(
    quiz: QuizRecord,
    { attempt, grade }: QuizAttemptReview,
  ): Pick<QuizReviewSummary, 'readableGrade' | 'readableMark'> {
    const write = (value?: number | null) => this.quizzes.formatGrade(value, quiz.decimalpoints);
    // A grade of 0 is a real grade and goes on below; only a missing one ends here, without a
    // mark.
    if (grade === undefined || grade === null) {
      return { readableGrade: write(grade) };
    }
    const marks = { grade: write(attempt.sumgrades), maxgrade: quiz.sumGradesFormatted };
    // Taken from the marks, not from the scaled grade: 3 of 4 marks give 75. Missing marks count
    // as 0.
    const percent = this.textUtils.roundToDecimals((100 * (attempt.sumgrades ?? 0)) / quiz.sumgrades, 0);
    const grades = { grade: write(grade), maxgrade: quiz.gradeFormatted, percent };
    return {
      readableMark: quiz.grade === quiz.sumgrades ? '' : this.lang.instant('addon.mod_quiz.outofshort', { $a: marks }),
      readableGrade: this.lang.instant(`addon.mod_quiz.${quiz.grade === 100 ? 'outof' : 'outofpercent'}`, {
        $a: grades,
      }),
    };
  }
}
