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
  runInInjectionContext,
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
import type { QuestionBehaviourButton } from '@core/question/question.records';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreReading } from '@core/services/reading';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import type { QuizNavigationPage } from '../navigation-modal/navigation-modal.page';
import { AddonModQuizPageArrowsComponent } from '../page-arrows/page-arrows';
import { AddonModQuizQuestionCardComponent } from '../question-card/question-card';
import { isAttemptOver } from '../quiz-delivery.service';
import { AddonModQuizHelperProvider } from '../quiz-helper.service';
import { AddonModQuizSyncProvider } from '../quiz-sync.service';
import type { QuizOfflineAttemptRecord, QuizRecord } from '../quiz.records';
import { AddonModQuizProvider } from '../quiz.service';
import { AddonModQuizAutoSave } from './auto-save';
import { AddonModQuizGivenAnswers } from './given-answers';
import { AddonModQuizPlayedAttempt, SUMMARY } from './played-attempt';

const NAVIGATION = 'AddonModQuizNavigationModalPage';
/** Stands for the attempt that is to begin with this visit: a reload begins none. */
const NEXT_ATTEMPT = -1;

/** Plays one attempt of a quiz, page by page, from its start to its end. */
@Component({
  selector: 'page-addon-mod-quiz-player',
  imports: [
    AddonModQuizPageArrowsComponent,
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
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly modals = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  private readonly quizHelper = inject(AddonModQuizHelperProvider);
  private readonly quizProvider = inject(AddonModQuizProvider);
  private readonly quizSync = inject(AddonModQuizSyncProvider);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly writing = new CoreWriting<QuizOfflineAttemptRecord>(this.quizSync, () =>
    this.attempt()?.answers.getDraft(),
  );

  protected readonly reading = new CoreReading(
    () => this.start(),
    () => this.page.params['attemptId'] === NEXT_ATTEMPT,
  );
  protected readonly quiz = signal<QuizRecord | undefined>(undefined);
  protected readonly attempt = signal<AddonModQuizPlayedAttempt | undefined>(undefined);
  readonly navigation = computed(() => this.attempt()?.navigation() ?? []);
  protected readonly loaded = signal(false);
  /** The newer answer stands in its question, which may be on another page: the choice then comes at the top of that. */
  protected readonly refusedWork = computed(() => {
    const attempt = this.attempt()!;
    return attempt.answers.refusedWork().map((work) => {
      const page = attempt.findPage(work.slot);
      const isElsewhere = page !== undefined && !attempt.isShown(page) && attempt.canOpen(page);
      return work.isReplaced && isElsewhere ? { ...work, showNewer: () => this.changePage(page) } : work;
    });
  });

  private readonly form = viewChild<ElementRef<HTMLFormElement>>('form');
  private readonly content = viewChild.required(IonContent, { read: ElementRef<HTMLIonContentElement> });
  private readonly column = viewChild<ElementRef<HTMLElement>>('column');
  private readonly errorButton = viewChild('errorButton', { read: ElementRef<HTMLElement> });
  private timeUpCalled = false;
  private forceLeave = false;
  private release?: () => void;

  constructor() {
    this.page.checkBeforeLeaving(() => this.canLeave());
    effect(() => this.errorButton()?.nativeElement.click());
    effect(() => {
      if (this.app.isOnline()) {
        untracked(() => this.saveWhatWaits());
      }
    });
    this.destroyRef.onDestroy(() => this.release?.());
  }

  ngOnInit(): void {
    this.page.keepParams({ attemptId: this.attemptId() ?? NEXT_ATTEMPT });
    void this.start();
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
    const attempt = this.attempt()!;
    if (!attempt.isShown(page)) {
      // The button below the questions would get the focus back, and scroll the next ones up to itself.
      this.column()?.nativeElement.focus({ preventScroll: true });
      const loading = this.domUtils.showModalLoading();
      try {
        await attempt.answers.processAttempt();
        await attempt.load(page);
        if (slot === undefined) {
          void this.content().nativeElement.scrollToTop();
        }
      } catch (error) {
        await this.showFailure(error, 'addon.mod_quiz.errorgetquestions');
      }
      loading.dismiss();
    }
    if (slot !== undefined && !this.destroyRef.destroyed) {
      afterNextRender(() => this.scrollToQuestion(slot), { injector: this.injector });
    }
  });

  protected readonly showNavigation = action(async () => {
    const attempt = this.attempt()!;
    void attempt.renewNavigation().catch(() => undefined);
    await this.modals.openModal(NAVIGATION, { page: this });
  });

  /** The button acts on the site, and the question shows there what came of it. */
  protected readonly behaviourButtonClicked = action(async (button: QuestionBehaviourButton) => {
    if (!(await this.ask('core.areyousure', button.value))) {
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.attempt()!.press(button);
    } catch (error) {
      await this.showFailure(error, 'addon.mod_quiz.errorperformingaction');
    }
    loading.dismiss();
  });

  protected readonly submitAll = action(() => this.finishAttempt(true));

  /** The user has decided about answers that the site did not take. */
  protected readonly refusalSettled = action(async () => {
    const attempt = this.attempt()!;
    await attempt.answers.readRefused();
    try {
      await attempt.load(attempt.showSummary() ? SUMMARY : attempt.currentPage(), true);
    } catch (error) {
      await this.showFailure(error, 'addon.mod_quiz.errorgetquestions');
    }
  });

  canOpen(page: number): boolean {
    return !!this.attempt()?.canOpen(page);
  }

  isShown(page: number): boolean {
    return !!this.attempt()?.isShown(page);
  }

  /** Both timers of the page may tell. */
  protected timeUp(): void {
    if (!this.timeUpCalled) {
      this.timeUpCalled = true;
      // The learner may be handing in, which may have to wait.
      void this.finishAttempt(this.attempt()!.answers.isHandedIn(), true);
    }
  }

  /** A page in the background may never come back, and its clock may stand still while the time runs out. */
  protected visibilityChanged(): void {
    const attempt = this.attempt();
    if (document.hidden && attempt?.showQuestions() && (attempt.taken.quiz.autosaveperiod || attempt.endTime())) {
      void attempt.answers.saveQuietly().catch(() => undefined);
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
    const open = await this.quizHelper.openAttempt(quiz, { siteId, isAbandoned: () => !this.page.visible() });
    if (!open) {
      return;
    }
    const { id } = open.attempt;
    if (!(await this.writing.open({ id, quizid: quiz.id }))) {
      return this.page.stack.remove(this.page);
    }
    this.page.keepParams({ attemptId: id });
    const row = await this.quizProvider.makeRow(quiz, open.attempt, open.preflightData);
    const ended = (error: unknown) => this.showFailure(error, 'addon.mod_quiz.errorsaveattempt');
    const attempt = runInInjectionContext(this.injector, () => {
      const taken = { ...open, quiz, row, siteId };
      return new AddonModQuizPlayedAttempt(taken, new AddonModQuizGivenAnswers(taken, this.form, ended));
    });
    this.attempt.set(attempt);
    if (attempt.canReturn() && this.quizProvider.isTimeOver(open.attempt)) {
      // What was typed before may still arrive.
      return this.finishAttempt(false, true);
    }
    await attempt.resume();
  }

  /** What waits from earlier is sent first: nothing leaves while this page holds the quiz. */
  private async block(): Promise<void> {
    if (!this.release) {
      await this.quizSync.syncStored(this.quizId(), this.siteId).catch(() => undefined);
      this.release = this.destroyRef.destroyed ? undefined : this.quizSync.hold(this.quizId());
    }
  }

  /** The network is back. */
  private saveWhatWaits(): void {
    const attempt = this.attempt();
    if (attempt?.answers.offline()) {
      void attempt.answers.saveQuietly().catch(() => undefined);
    }
  }

  private async finishAttempt(finish: boolean, timeup = false): Promise<void> {
    const { canReturn, answers } = this.attempt()!;
    if (!timeup && answers.refusedWork().some(({ isReplaced }) => isReplaced)) {
      // The site takes the learner's own one no more once the attempt is handed in.
      return this.domUtils.showErrorModal('addon.mod_quiz.warningdatadiscardedfromfinished', true);
    }
    const verb = this.lang.instant('addon.mod_quiz.submitallandfinish');
    if (!timeup && canReturn() && !(await this.ask('addon.mod_quiz.confirmclose', verb))) {
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await answers.handIn({ finish, timeup });
      await this.closeFinished();
    } catch (error) {
      await this.showFailure(error, 'addon.mod_quiz.errorsaveattempt');
    }
    loading.dismiss();
  }

  /** An attempt that was finished elsewhere, or whose time is over, ends here, too. */
  private async showFailure(error: unknown, defaultText: string): Promise<void> {
    if (this.attempt()!.answers.isHandedIn() && isAttemptOver(error)) {
      // By this page, which closes once it knows. A second tap on the question may have landed on what lay below it.
      return;
    }
    if (!this.destroyRef.destroyed) {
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
      const { taken, answers } = this.attempt()!;
      const data = { quizId: this.quizId(), attemptId: taken.attempt.id, synced: !answers.offline() };
      this.events.trigger(AddonModQuizProvider.ATTEMPT_FINISHED_EVENT, data, this.siteId);
      await this.modals.closeModal(NAVIGATION);
      await this.page.stack.remove(this.page);
    }
  }

  private async canLeave(): Promise<boolean> {
    const attempt = this.attempt();
    if (this.forceLeave || !attempt?.questions().length || attempt.showSummary()) {
      return true;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await attempt.answers.processAttempt();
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
    const end = this.attempt()!.endTime();
    const closeAfter = end && Math.max(1, end * 1000 - this.clock.now());
    return isConfirmed(this.domUtils.showConfirm(this.lang.instant(question), undefined, verb, { closeAfter }));
  }

  private scrollToQuestion(slot: number): void {
    this.domUtils.scrollToElementBySelector(this.content().nativeElement, `#addon-mod_quiz-question-${slot}`);
  }
}
