import { type ElementRef, Injector, type Signal, afterNextRender, inject, signal } from '@angular/core';
import { CoreQuestionHelperProvider } from '@core/question/question-helper.service';
import type { QuizAnswers, QuizQuestionRecord } from '@core/question/question.records';
import type { CoreError } from '@core/services/error';
import { tryToStore } from '@platform/device-error';
import { isAttemptOver } from '../quiz-delivery.service';
import type { QuizOpenAttempt } from '../quiz-helper.service';
import { AddonModQuizRefusedSync, type QuizRefusedWork } from '../quiz-refused-sync.service';
import { AddonModQuizSyncProvider } from '../quiz-sync.service';
import type { QuizOfflineAttemptRecord, QuizRecord, QuizWishes } from '../quiz.records';
import { AddonModQuizProvider } from '../quiz.service';
import { QuizAnswerForm } from './answer-form';
import { AddonModQuizAutoSave } from './auto-save';

/** An attempt that its learner takes on this device now. */
export interface QuizTakenAttempt extends QuizOpenAttempt {
  readonly quiz: QuizRecord;
  /** As which it waits here. */
  readonly row: QuizOfflineAttemptRecord;
  readonly siteId: string;
}

/** What the learner answers in an attempt, from the fields of its pages to the site. */
export class AddonModQuizGivenAnswers {
  /** The site has not got the last ones yet. */
  readonly offline = signal(false);
  /** Those that the site did not take. */
  readonly refusedWork = signal<readonly QuizRefusedWork[]>([]);
  /** With their attempt, or on their way. What is typed from then on comes too late. */
  readonly isHandedIn = signal(false);

  private readonly autoSave = inject(AddonModQuizAutoSave);
  private readonly injector = inject(Injector);
  private readonly questionHelper = inject(CoreQuestionHelperProvider);
  private readonly quizProvider = inject(AddonModQuizProvider);
  private readonly quizSync = inject(AddonModQuizSyncProvider);
  private readonly refusedSync = inject(AddonModQuizRefusedSync);
  private row: QuizOfflineAttemptRecord;
  private answerForm?: QuizAnswerForm;

  /**
   * @param form stands around the questions while they show
   * @param ended hears why the attempt takes no answers any more, once an automatic save has found out
   */
  constructor(
    private readonly taken: QuizTakenAttempt,
    private readonly form: Signal<ElementRef<HTMLFormElement> | undefined>,
    private readonly ended: (error: CoreError) => Promise<void>,
  ) {
    this.row = taken.row;
  }

  /** The learner is at this page now, whose questions are drawn next. */
  turnTo(currentpage: number, questions: readonly QuizQuestionRecord[]): void {
    const { quiz, attempt, siteId } = this.taken;
    this.answerForm?.close();
    this.answerForm = undefined;
    this.row = { ...this.row, currentpage };
    afterNextRender(() => this.watchForm(questions), { injector: this.injector });
    // Without a network the quiz shows the attempt as the device knows it, and goes on at that page.
    void this.quizSync.keepPlace(this.row, siteId).catch(() => undefined);
    this.autoSave.startCheckChangesProcess({
      period: quiz.autosaveperiod,
      getAnswers: () => this.getAnswers(),
      save: () => this.saveQuietly(),
      isTimeNearlyOver: () => this.quizProvider.isAttemptTimeNearlyOver(quiz, attempt),
    });
  }

  /** No questions show for now. */
  rest(): void {
    this.autoSave.stopCheckChangesProcess();
  }

  /** What was answered since the page came. */
  getDraft(): QuizOfflineAttemptRecord | undefined {
    const questions = (this.form() && !this.isHandedIn() && this.answerForm?.findAnswered()) || [];
    return questions.length ? { ...this.row, typed: { questions, answers: this.getAnswers() } } : undefined;
  }

  async keepTyped(): Promise<void> {
    const draft = this.getDraft();
    await (draft && tryToStore(this.quizSync.store.keepTyped(draft, this.taken.siteId)));
  }

  /** For what saves without being asked to. The site marks nothing. Answers whether it has all. */
  async saveQuietly(): Promise<boolean> {
    const { quiz, siteId } = this.taken;
    try {
      return await this.noteSent(this.quizProvider.saveAttempt(quiz, this.getDraft() ?? this.row, siteId));
    } catch (error) {
      if (isAttemptOver(error)) {
        await this.ended(error);
      }
      throw error;
    }
  }

  async processAttempt(wishes?: QuizWishes): Promise<void> {
    const { quiz, siteId } = this.taken;
    const row = this.getDraft() ?? this.row;
    if (await this.noteSent(this.quizProvider.processAttempt(quiz, row, siteId, wishes))) {
      this.autoSave.cancelAutoSave();
    }
    this.autoSave.hideAutoSaveError();
    void this.quizSync.showWarnings(quiz.id, siteId);
  }

  async handIn(wishes: QuizWishes): Promise<void> {
    const handingIn = this.processAttempt(wishes);
    this.isHandedIn.set(true);
    try {
      await handingIn;
    } catch (error) {
      this.isHandedIn.set(false);
      throw error;
    }
  }

  async readRefused(): Promise<void> {
    this.refusedWork.set(await this.refusedSync.getRefusedOf(this.row, this.taken.siteId));
  }

  private getAnswers(): QuizAnswers {
    return this.questionHelper.getAnswersFromForm(this.form()?.nativeElement);
  }

  private watchForm(questions: readonly QuizQuestionRecord[]): void {
    const form = this.form()?.nativeElement;
    this.answerForm = form && new QuizAnswerForm(form, questions, () => this.getAnswers());
  }

  private async noteSent(sending: Promise<boolean>): Promise<boolean> {
    try {
      const isThere = await sending;
      this.offline.set(!isThere);
      return isThere;
    } finally {
      await this.readRefused();
    }
  }
}
