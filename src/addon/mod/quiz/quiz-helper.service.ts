import { Injectable, inject } from '@angular/core';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreQuestionBehaviourDelegate } from '@core/question/behaviour-delegate.service';
import { CoreQuestionDelegate } from '@core/question/question-delegate.service';
import type { QuizQuestionRecord } from '@core/question/question.records';
import { findMarkup } from '@core/question/question-texts';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isWaiting } from '@core/sync/row-state';
import { CoreSyncProvider } from '@core/sync/sync.service';
import { tryToStore } from '@platform/device-error';
import { loadCode } from '@platform/load-code';
import { AddonModQuizAnswers } from './quiz-answers.service';
import { AddonModQuizOfflineProvider } from './quiz-offline.service';
import { AddonModQuizProvider, type QuizAttemptReview } from './quiz.service';
import type {
  QuizAttemptDetails,
  QuizAttemptRecord,
  QuizAttemptRow,
  QuizNavigationEntry,
  QuizPreflightData,
  QuizRecord,
} from './quiz.records';

/** An attempt that the user may go on with. */
export interface QuizOpenAttempt {
  readonly attempt: QuizAttemptRecord;
  readonly preflightData: QuizPreflightData;
  readonly navigation: readonly QuizNavigationEntry[];
}

export interface QuizShownReview {
  readonly review: QuizAttemptReview;
  readonly navigation: readonly QuizNavigationEntry[];
}

interface OpenOptions {
  /** The quiz is downloaded: the attempt is for later. */
  readonly prefetch?: boolean;
  readonly siteId?: string;
  /** Whoever asked has gone: nothing is begun. */
  readonly isAbandoned?: () => boolean;
}

/** In milliseconds. Whoever goes on after a longer time may have worked on another device. */
const LONG_AGO = 60 * 60 * 1000;

/** What several screens of the quiz do alike. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizHelperProvider {
  private readonly answers = inject(AddonModQuizAnswers);
  private readonly behaviours = inject(CoreQuestionBehaviourDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly offline = inject(AddonModQuizOfflineProvider);
  private readonly questionTypes = inject(CoreQuestionDelegate);
  private readonly quizzes = inject(AddonModQuizProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(CoreSyncProvider);

  /** The attempt that was not handed in yet. */
  findUnfinished(attempts: readonly QuizAttemptRecord[]): QuizAttemptRecord | undefined {
    const { ATTEMPT_IN_PROGRESS, ATTEMPT_OVERDUE } = AddonModQuizProvider;
    return attempts.findLast(({ state }) => state === ATTEMPT_IN_PROGRESS || state === ATTEMPT_OVERDUE);
  }

  /** What the table of attempts shows. Of several the best one stands out where that is the one that counts. */
  describeAttempts(quiz: QuizRecord, attempts: readonly QuizAttemptRecord[]): QuizAttemptRow[] {
    const best = Math.max(...attempts.map(({ sumgrades = -Infinity }) => sumgrades));
    const hasSeveral = attempts.filter(({ sumgrades }) => sumgrades !== undefined).length > 1;
    const write = (value: number | undefined, isShown: boolean, { state }: QuizAttemptRecord) =>
      isShown && state === AddonModQuizProvider.ATTEMPT_FINISHED
        ? this.quizzes.formatGrade(value, quiz.decimalpoints)
        : '';
    return attempts.map((attempt) => ({
      ...attempt,
      readableState: this.describeState(attempt),
      readableMark: write(attempt.sumgrades, quiz.showMarkColumn, attempt),
      readableGrade: write(rescale(quiz, attempt.sumgrades), quiz.showGradeColumn, attempt),
      highlightGrade: hasSeveral && quiz.grademethod === 'highest' && attempt.sumgrades === best,
    }));
  }

  /** An attempt of the user with what is said to its grade; the feedback has to be asked for. */
  async getAttemptDetails(quiz: QuizRecord, attemptId: number, siteId?: string): Promise<QuizAttemptDetails> {
    const rows = this.describeAttempts(quiz, await this.quizzes.getAttempts(quiz.id, siteId));
    const attempt = rows.find(({ id }) => id === attemptId);
    if (!attempt) {
      throw new CoreError('local', '', 'notfound');
    }
    const finished = attempt.state === AddonModQuizProvider.ATTEMPT_FINISHED;
    return { ...attempt, finished, feedback: finished ? await this.getFeedback(quiz, attempt, siteId) : '' };
  }

  /** What is said to the grade of a finished attempt: markup, empty when there is none or it is not to be shown. */
  async getFeedback(quiz: QuizRecord, { sumgrades }: QuizAttemptRecord, siteId?: string): Promise<string> {
    const grade = quiz.showFeedbackColumn ? rescale(quiz, sumgrades) : undefined;
    return grade === undefined ? '' : this.quizzes.getFeedbackForGrade(quiz.id, grade, siteId);
  }

  /** Whether the user may read finished attempts again. */
  async canReview(quiz: QuizRecord, siteId?: string): Promise<boolean> {
    return quiz.showReviewColumn && (await this.quizzes.getAccess(quiz.id, undefined, siteId)).canreview;
  }

  /** A finished attempt with all its questions, and the list of them, as the site has them. */
  async getReview(attemptId: number, siteId?: string): Promise<QuizShownReview> {
    const [review, { questions: navigation }] = await Promise.all([
      this.quizzes.getAttemptReview(attemptId, siteId),
      // What the rules ask is for those who still answer.
      this.answers.readSummary(attemptId, {}, siteId),
    ]);
    return { review, navigation };
  }

  /**
   * Goes on with the user's unfinished attempt, or begins one, after the rules have asked what they want. A wrong password
   * can be typed again. Nothing when the user closes the form.
   */
  async openAttempt(quiz: QuizRecord, options: OpenOptions = {}): Promise<QuizOpenAttempt | undefined> {
    const siteId = options.siteId ?? this.sites.getCurrentSiteId();
    const unfinished = this.findUnfinished(await this.quizzes.getAttempts(quiz.id, siteId));
    const allRules = await this.getAskingRules(quiz, unfinished, siteId);
    let known = unfinished ? await this.quizzes.getStoredPreflight(quiz.id, siteId) : {};
    for (;;) {
      const rules = allRules.filter((rule) => rule !== 'password' || !known.quizpassword);
      const asked = rules.length ? await this.ask(quiz, rules, unfinished, options, siteId) : {};
      if (!asked || options.isAbandoned?.()) {
        return undefined;
      }
      const preflightData = { ...known, ...asked };
      // Its time may run already when the answer gets lost.
      await tryToStore(this.quizzes.storePreflight(quiz.id, preflightData, siteId));
      try {
        const attempt = unfinished ?? (await this.quizzes.startAttempt(quiz.id, preflightData, siteId));
        const navigation = await this.quizzes.getAttemptSummary(quiz, attempt, preflightData, siteId);
        return { attempt, preflightData, navigation };
      } catch (error) {
        if (!CoreError.hasCode(error, 'invalidpassword')) {
          throw error;
        }
        known = {};
        await tryToStore(this.quizzes.storePreflight(quiz.id, known, siteId));
        await this.domUtils.showErrorModal(error);
      }
    }
  }

  /**
   * Reads the other pages of the attempt and fetches their pictures, so that it can go on without a network. Sites take
   * the page that was read last for the one where the learner is, so whoever calls reads that one next. Where there is no
   * way back, reading is moving.
   */
  async prepareOffline(
    quiz: QuizRecord,
    { attempt, preflightData, navigation }: QuizOpenAttempt,
    siteId?: string,
  ): Promise<QuizQuestionRecord[]> {
    if (!quiz.allowoffline) {
      return [];
    }
    const isWanted = (page: number) => page !== attempt.currentpage && !quiz.isSequential;
    const pages = new Set(navigation.map(({ page }) => page).filter(isWanted));
    const reading = [...pages].map((page) => this.quizzes.getPage(quiz, attempt, page, preflightData, siteId));
    const questions = (await Promise.all(reading)).flatMap((page) => page.questions);
    questions.forEach((question) => this.loadParts(question));
    const files = this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(questions.map(findMarkup).join(''));
    const { COMPONENT } = AddonModQuizProvider;
    await this.filepool.addFilesToQueue(siteId ?? this.sites.getCurrentSiteId(), files, COMPONENT, quiz.coursemodule);
    return questions;
  }

  /** What the page of the quiz shows of an attempt. What is stored knows nothing of a new one. */
  async readState({ id }: QuizRecord, attempt: QuizAttemptRecord, siteId?: string): Promise<void> {
    await Promise.all([this.quizzes.getAccess(id, attempt.id, siteId), this.quizzes.getAttempts(id, siteId)]);
  }

  /** The code of a type comes with its first question, when there may be no network any more. */
  private loadParts(question: QuizQuestionRecord): void {
    const type = this.questionTypes.getComponentForQuestion(question);
    [...(type ? [type] : []), ...this.behaviours.getBehaviourComponents(question)].forEach(
      (load) => void loadCode(load),
    );
  }

  private describeState({ state, finishedOffline, timefinish, timelastsubmit }: QuizAttemptRecord): string[] {
    const name = this.quizzes.getAttemptReadableStateName(state);
    const withDate = (key: string, seconds: number) =>
      this.lang.instant(`addon.mod_quiz.${key}`, { $a: this.quizzes.formatDate(seconds) });
    if (finishedOffline) {
      return [this.lang.instant('addon.mod_quiz.finishnotsynced')];
    }
    if (state === AddonModQuizProvider.ATTEMPT_FINISHED) {
      return [name, withDate('statefinisheddetails', timefinish)];
    }
    return state === AddonModQuizProvider.ATTEMPT_OVERDUE
      ? [name, withDate('stateoverduedetails', timelastsubmit)]
      : [name];
  }

  private async getAskingRules(
    quiz: QuizRecord,
    attempt: QuizAttemptRecord | undefined,
    siteId: string,
  ): Promise<string[]> {
    const { preflightrules } = await this.quizzes.getAccess(quiz.id, attempt?.id, siteId);
    const stored = attempt && (await this.offline.find({ id: attempt.id }, siteId)).filter(isWaiting);
    const isOld =
      Date.now() - (await this.sync.getSyncTime(AddonModQuizProvider.COMPONENT, quiz.id, siteId)) > LONG_AGO;
    return stored?.length && isOld ? [...preflightrules, 'offlineattempts'] : preflightrules;
  }

  private ask(
    quiz: QuizRecord,
    rules: readonly string[],
    attempt: QuizAttemptRecord | undefined,
    { prefetch = false, isAbandoned }: OpenOptions,
    siteId: string,
  ): Promise<QuizPreflightData | undefined> {
    const title = `addon.mod_quiz.${attempt ? 'continueattemptquiz' : 'startattempt'}`;
    const params = { title: prefetch ? 'core.download' : title, rules, quiz, attempt, prefetch, siteId };
    const isWanted = isAbandoned && (() => !isAbandoned());
    return this.navigation.openModal('AddonModQuizPreflightModal', params, { isWanted });
  }
}

/** The grade that these marks bring. */
function rescale({ sumgrades, grade }: QuizRecord, marks?: number): number | undefined {
  return marks && (marks / sumgrades) * grade;
}
