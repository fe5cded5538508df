import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  type OnInit,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreTimerComponent } from '@core/components/timer';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreQuestionHelperProvider } from '@core/question/question-helper.service';
import type { QuestionBehaviourButton, QuizAnswers, QuizQuestionRecord } from '@core/question/question.records';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreReading } from '@core/services/reading';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { tryToStore } from '@platform/device-error';
import type { QuizNavigationPage } from '../navigation-modal/navigation-modal.page';
import { AddonModQuizQuestionCardComponent } from '../question-card/question-card';
import { AddonModQuizHelperProvider } from '../quiz-helper.service';
import { isAttemptOver } from '../quiz-delivery.service';
import { AddonModQuizRefusedSync } from '../quiz-refused-sync.service';
import { AddonModQuizSyncProvider } from '../quiz-sync.service';
import type {
  QuizAttemptRecord,
  QuizNavigationEntry,
  QuizOfflineAttemptRecord,
  QuizPreflightData,
  QuizRecord,
  QuizWishes,
} from '../quiz.records';
import { AddonModQuizProvider } from '../quiz.service';
import { QuizAnswerForm } from './answer-form';
import { AddonModQuizAutoSave } from './auto-save';

const SUMMARY = -1;
const NAVIGATION = 'AddonModQuizNavigationModalPage';

/** Plays one attempt of a quiz, page by page, from its start to its end. */
@Component({
  selector: 'page-addon-mod-quiz-player',
  imports: [
    AddonModQuizQuestionCardComponent,
    CoreIconComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreRefusedWorkComponent,
    CoreTimerComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  providers: [AddonModQuizAutoSave],
  templateUrl: './player.page.html',
  styleUrl: './player.page.scss',
  host: { '(document:visibilitychange)': 'visibilityChanged()' },
})
export class AddonModQuizPlayerPage implements OnInit, QuizNavigationPage {
  readonly quizId = input.required<number>();
  readonly courseId = input.required<number>();
  /** The page of the quiz on the site. */
  readonly moduleUrl = input<string>();
  /** The attempt that the user saw as unfinished. No other one begins in its place. */
  readonly attemptId = input<number>();

  protected readonly autoSave = inject(AddonModQuizAutoSave);
  private readonly app = inject(CoreAppProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly modals = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  private readonly questionHelper = inject(CoreQuestionHelperProvider);
  private readonly quizHelper = inject(AddonModQuizHelperProvider);
  private readonly quizProvider = inject(AddonModQuizProvider);
  private readonly quizSync = inject(AddonModQuizSyncProvider);
  private readonly refusedSync = inject(AddonModQuizRefusedSync);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly writing = new CoreWriting<QuizOfflineAttemptRecord>(this.quizSync, () => this.readTyped());

  protected readonly component = AddonModQuizProvider.COMPONENT;
  protected readonly reading = new CoreReading(() => this.start());
  protected readonly quiz = signal<QuizRecord | undefined>(undefined);
  protected readonly attempt = signal<QuizAttemptRecord | undefined>(undefined);
  protected readonly questions = signal<readonly QuizQuestionRecord[]>([]);
  readonly navigation = signal<readonly QuizNavigationEntry[]>([]);
  protected readonly showSummary = signal(false);
  protected readonly nextPage = signal(SUMMARY);
  /** The site has not got the last answers yet. */
  protected readonly offline = signal(false);
  /** Answers that the site did not take. */
  protected readonly refusedWork = signal<readonly CoreRefusedWork[]>([]);
  /** Counts how often the fields were made anew. */
  protected readonly drawn = signal(0);
  protected readonly loaded = signal(false);
  protected readonly quizAborted = signal(false);

  protected readonly previousPage = computed(() =>
    this.quiz()?.isSequential ? SUMMARY : (this.attempt()?.currentpage ?? 0) - 1,
  );
  protected readonly showQuestions = computed(
    () => this.questions().length > 0 && !this.showSummary() && !this.quizAborted(),
  );
  /** Those that are no questions have no state. */
  protected readonly summaryQuestions = computed(() => this.navigation().filter(({ number }) => number));
  /** Why the attempt can only be handed in with a browser. */
  protected readonly preventSubmitMessages = signal<readonly string[]>([]);
  protected readonly canReturn = computed(() => {
    const attempt = this.attempt();
    return attempt?.state === AddonModQuizProvider.ATTEMPT_IN_PROGRESS && !attempt.finishedOffline;
  });
  protected readonly dueDateWarning = computed(() => {
    const attempt = this.attempt();
    return attempt && this.quizProvider.getAttemptDueDateWarning(attempt);
  });
  protected readonly endTime = computed(() => (this.canReturn() && this.attempt()!.timedue) || undefined);

  private readonly form = viewChild<ElementRef<HTMLFormElement>>('form');
  private readonly content = viewChild.required(IonContent, { read: ElementRef<HTMLIonContentElement> });
  private readonly column = viewChild<ElementRef<HTMLElement>>('column');
  private readonly errorButton = viewChild('errorButton', { read: ElementRef<HTMLElement> });
  private preflightData: QuizPreflightData = {};
  /** Of the attempt. */
  private row?: QuizOfflineAttemptRecord;
  private answerForm?: QuizAnswerForm;
  private timeUpCalled = false;
  private isHandedIn = false;
  private forceLeave = false;
  private isDestroyed = false;
  private release?: () => void;

  constructor() {
    this.page.checkBeforeLeaving(() => this.canLeave());
    effect(() => this.errorButton()?.nativeElement.click());
    effect(() => {
      if (this.app.isOnline()) {
        untracked(() => this.saveWhatWaits());
      }
    });
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.release?.();
    });
  }

  ngOnInit(): void {
    void this.start();
  }

  canOpen(page: number): boolean {
    return this.canReturn() && (!this.quiz()?.isSequential || page === this.attempt()?.currentpage);
  }

  isShown(page: number): boolean {
    return !this.showSummary() && page === this.attempt()?.currentpage;
  }

  /** Begins an attempt, or goes on with the unfinished one. */
  protected readonly start = action(async () => {
    this.loaded.set(false);
    try {
      await this.openAttempt();
      this.reading.succeeded();
    } catch (error) {
      this.attempt.set(undefined);
      this.reading.failed(error, 'addon.mod_quiz.errorgetquiz');
    }
    this.loaded.set(true);
  });

  /** Page -1 is the summary. The form on the screen holds the answers, so they are saved first. */
  readonly changePage = action(async (page: number, slot?: number) => {
    if (!this.isShown(page)) {
      // The button below the questions would get the focus back, and scroll the next ones up to itself.
      this.column()?.nativeElement.focus({ preventScroll: true });
      const loading = this.domUtils.showModalLoading();
      try {
        await this.processAttempt();
        await (page === SUMMARY ? this.loadSummary() : this.loadPage(page));
        if (slot === undefined) {
          void this.content().nativeElement.scrollToTop();
        }
      } catch (error) {
        await this.showFailure(error, 'addon.mod_quiz.errorgetquestions');
      }
      loading.dismiss();
    }
    if (slot !== undefined && !this.isDestroyed) {
      afterNextRender(() => this.scrollToQuestion(slot), { injector: this.injector });
    }
  });

  protected readonly showNavigation = action(async () => {
    void this.renewNavigation().catch(() => undefined);
    await this.modals.openModal(NAVIGATION, { page: this });
  });

  /** The button acts on the site, and the question shows there what came of it. */
  protected readonly behaviourButtonClicked = action(async (button: QuestionBehaviourButton) => {
    if (!(await this.ask('core.areyousure', button.value))) {
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.press(button);
    } catch (error) {
      await this.showFailure(error, 'addon.mod_quiz.errorperformingaction');
    }
    loading.dismiss();
  });

  protected readonly submitAll = action(() => this.finishAttempt(true));

  /** The user has decided about answers that the site did not take. */
  protected readonly refusalSettled = action(async () => {
    await this.readRefused();
    try {
      await (this.showSummary() ? this.loadSummary() : this.loadPage(this.attempt()!.currentpage, true));
    } catch (error) {
      await this.showFailure(error, 'addon.mod_quiz.errorgetquestions');
    }
  });

  /** Both timers of the page may tell. */
  protected timeUp(): void {
    if (!this.timeUpCalled) {
      this.timeUpCalled = true;
      // The learner may be handing in, which may have to wait.
      void this.finishAttempt(this.isHandedIn, true);
    }
  }

  protected abortQuiz(): void {
    this.quizAborted.set(true);
  }

  /** A page in the background may never come back, and its clock may stand still while the time runs out. */
  protected visibilityChanged(): void {
    if (document.hidden && this.showQuestions() && (this.quiz()!.autosaveperiod || this.endTime())) {
      void this.saveQuietly().catch(() => undefined);
    }
  }

  private async openAttempt(): Promise<void> {
    await this.block();
    const { siteId } = this;
    await this.quizProvider.invalidateContent(siteId);
    const quiz = await this.quizProvider.getQuiz(this.courseId(), this.quizId(), siteId);
    this.quiz.set(quiz);
    if (this.attemptId() && !this.quizHelper.findUnfinished(await this.quizProvider.getAttempts(quiz.id, siteId))) {
      return this.page.stack.remove(this.page);
    }
    const open = await this.quizHelper.openAttempt(quiz, { siteId, isAbandoned: () => this.isDestroyed });
    if (!open) {
      return;
    }
    const { attempt, preflightData, navigation } = open;
    if (!(await this.writing.open({ id: attempt.id, quizid: quiz.id }))) {
      return this.page.stack.remove(this.page);
    }
    this.page.keepParams({ attemptId: attempt.id });
    this.preflightData = preflightData;
    this.row = await this.quizProvider.makeRow(quiz, attempt, preflightData);
    const isRunning = attempt.state === AddonModQuizProvider.ATTEMPT_IN_PROGRESS && !attempt.finishedOffline;
    if (isRunning && this.quizProvider.isTimeOver(attempt)) {
      // What was typed before may still arrive.
      this.attempt.set(attempt);
      return this.finishAttempt(false, true);
    }
    if (isRunning) {
      // What cannot be read now is missed only when the learner gets there.
      await this.quizHelper.prepareOffline(quiz, open, siteId).catch(() => undefined);
    }
    this.attempt.set(attempt);
    this.navigation.set(navigation);
    await this.readRefused();
    await (isRunning ? this.loadPage(attempt.currentpage) : this.loadSummary());
  }

  /** What waits from earlier is sent first: nothing leaves while this page holds the quiz. */
  private async block(): Promise<void> {
    if (!this.release) {
      await this.quizSync.syncStored(this.quizId(), this.siteId).catch(() => undefined);
      this.release = this.isDestroyed ? undefined : this.quizSync.hold(this.quizId());
    }
  }

  /**
   * Answers why the page is an old one, when it is.
   *
   * @param isAnew what the fields hold is forgotten: the site may not have taken it
   */
  private async loadPage(page: number, isAnew = false): Promise<CoreError | undefined> {
    const attempt = this.attempt()!;
    const { questions, nextPage, whyOld } = await this.quizProvider.getPage(
      this.quiz()!,
      attempt,
      page,
      this.preflightData,
      this.siteId,
    );
    if (this.isDestroyed) {
      // The user went back while it came. Nobody would stop the automatic saves.
      return whyOld;
    }
    this.answerForm?.close();
    this.answerForm = undefined;
    this.attempt.set({ ...attempt, currentpage: questions[0]?.page ?? page });
    this.questions.set(questions);
    if (isAnew) {
      this.drawn.update((count) => count + 1);
    }
    this.nextPage.set(nextPage);
    this.showSummary.set(false);
    afterNextRender(() => this.watchForm(), { injector: this.injector });
    // Without a network the quiz shows the attempt as the device knows it, and goes on at that page.
    void this.quizSync.keepPlace(this.getRow(), this.siteId).catch(() => undefined);
    void this.quizHelper.readState(this.quiz()!, attempt, this.siteId).catch(() => undefined);
    this.autoSave.startCheckChangesProcess({
      period: this.quiz()!.autosaveperiod,
      getAnswers: () => this.getAnswers(),
      save: () => this.saveQuietly(),
      isTimeNearlyOver: () => this.quizProvider.isAttemptTimeNearlyOver(this.quiz()!, this.attempt()!),
    });
    return whyOld;
  }

  private async loadSummary(): Promise<void> {
    await this.loadNavigation();
    // Once the time is over there is nothing to answer any more, in a browser neither.
    const attempt = this.attempt()!;
    const messages = this.canReturn()
      ? await this.quizProvider.getPreventSubmitMessages(
          this.quiz()!,
          attempt,
          this.navigation(),
          this.preflightData,
          this.siteId,
        )
      : [];
    this.preventSubmitMessages.set(messages);
    this.autoSave.stopCheckChangesProcess();
    this.showSummary.set(true);
    this.quizProvider.logViewAttemptSummary(attempt.id, this.preflightData, this.siteId).catch(() => undefined);
  }

  private async loadNavigation(): Promise<void> {
    const [quiz, attempt] = [this.quiz()!, this.attempt()!];
    this.navigation.set(await this.quizProvider.getAttemptSummary(quiz, attempt, this.preflightData, this.siteId));
  }

  /** How far the questions are answered has changed since, also on this page. */
  private async renewNavigation(): Promise<void> {
    const typed = this.readTyped();
    await (typed && tryToStore(this.quizSync.store.keepDraft(typed, this.siteId)));
    await this.loadNavigation();
  }

  /** Whatever the site says, or does not say: it may have done that already, or have another answer by now. */
  private async press({ name, value }: QuestionBehaviourButton): Promise<void> {
    const find = () =>
      this.questions().find(({ behaviourButtons }) => behaviourButtons.some((button) => button.name === name));
    const { seqCheck } = find()!;
    const buttons = { [name]: value, [seqCheck.name]: seqCheck.value };
    const [pressing] = await Promise.allSettled([this.processAttempt({ buttons })]);
    const hasFailed = pressing.status === 'rejected';
    const whyOld = await this.loadPage(this.attempt()!.currentpage, hasFailed);
    const failure: unknown = hasFailed ? pressing.reason : whyOld;
    if (failure && find()) {
      throw failure;
    }
  }

  private getAnswers(): QuizAnswers {
    return this.questionHelper.getAnswersFromForm(this.form()?.nativeElement);
  }

  private watchForm(): void {
    const form = this.form()?.nativeElement;
    this.answerForm = form && new QuizAnswerForm(form, this.questions(), () => this.getAnswers());
  }

  /** With what the user has answered on this page. */
  private getRow(): QuizOfflineAttemptRecord {
    const questions = (this.showQuestions() && !this.isHandedIn && this.answerForm?.findAnswered()) || [];
    const typed = questions.length ? { typed: { questions, answers: this.getAnswers() } } : {};
    return { ...this.row!, currentpage: this.attempt()!.currentpage, ...typed };
  }

  private readTyped(): QuizOfflineAttemptRecord | undefined {
    const row = this.answerForm && this.getRow();
    return row?.typed && row;
  }

  /** Answers whether the site has all. */
  private async saveQuietly(): Promise<boolean> {
    try {
      return await this.noteSent(this.quizProvider.saveAttempt(this.quiz()!, this.getRow(), this.siteId));
    } catch (error) {
      if (isAttemptOver(error)) {
        await this.showFailure(error, 'addon.mod_quiz.errorsaveattempt');
      }
      throw error;
    }
  }

  /** The network is back. */
  private saveWhatWaits(): void {
    if (this.offline()) {
      this.saveQuietly().catch(() => undefined);
    }
  }

  private async processAttempt(wishes?: QuizWishes): Promise<void> {
    if (await this.noteSent(this.quizProvider.processAttempt(this.quiz()!, this.getRow(), this.siteId, wishes))) {
      this.autoSave.cancelAutoSave();
    }
    this.autoSave.hideAutoSaveError();
    void this.quizSync.showWarnings(this.quizId(), this.siteId);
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

  private async readRefused(): Promise<void> {
    this.refusedWork.set(await this.refusedSync.getRefusedOf(this.row!, this.siteId));
  }

  private async finishAttempt(finish: boolean, timeup = false): Promise<void> {
    const isRunning = this.attempt()!.state === AddonModQuizProvider.ATTEMPT_IN_PROGRESS;
    const verb = this.lang.instant('addon.mod_quiz.submitallandfinish');
    if (!timeup && isRunning && !(await this.ask('addon.mod_quiz.confirmclose', verb))) {
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      const handingIn = this.processAttempt({ finish, timeup });
      this.isHandedIn = true;
      await handingIn;
      await this.closeFinished();
    } catch (error) {
      this.isHandedIn = false;
      await this.showFailure(error, 'addon.mod_quiz.errorsaveattempt');
    }
    loading.dismiss();
  }

  /** An attempt that was finished elsewhere, or whose time is over, ends here, too. */
  private async showFailure(error: unknown, defaultText: string): Promise<void> {
    if (this.isHandedIn && isAttemptOver(error)) {
      // By this page, which closes once it knows. A second tap on the question may have landed on what lay below it.
      return;
    }
    if (!this.isDestroyed) {
      void this.domUtils.showErrorModalDefault(error, defaultText, true);
    }
    if (isAttemptOver(error)) {
      await this.closeFinished();
    }
  }

  /** The learner may have handed in just as the time ran out. */
  private async closeFinished(): Promise<void> {
    if (!this.forceLeave) {
      this.forceLeave = true;
      const data = { quizId: this.quizId(), attemptId: this.attempt()!.id, synced: !this.offline() };
      this.events.trigger(AddonModQuizProvider.ATTEMPT_FINISHED_EVENT, data, this.siteId);
      await this.modals.closeModal(NAVIGATION);
      await this.page.stack.remove(this.page);
    }
  }

  private async canLeave(): Promise<boolean> {
    if (this.forceLeave || !this.questions().length || this.showSummary()) {
      return true;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.processAttempt();
      return true;
    } catch (error) {
      loading.dismiss();
      const verb = this.lang.instant('core.leave');
      return isAttemptOver(error) || (await this.ask('addon.mod_quiz.confirmleavequizonerror', verb));
    } finally {
      loading.dismiss();
    }
  }

  /** Whether the user agrees. No question outlives the time of the attempt. */
  private ask(question: string, verb: string): Promise<boolean> {
    const end = this.endTime();
    const closeAfter = end && Math.max(1, end * 1000 - this.clock.now());
    return isConfirmed(this.domUtils.showConfirm(this.lang.instant(question), undefined, verb, { closeAfter }));
  }

  private scrollToQuestion(slot: number): void {
    this.domUtils.scrollToElementBySelector(this.content().nativeElement, `#addon-mod_quiz-question-${slot}`);
  }
}
