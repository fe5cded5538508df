import { DestroyRef, computed, inject, signal } from '@angular/core';
import type { QuestionBehaviourButton, QuizQuestionRecord } from '@core/question/question.records';
import type { CoreError } from '@core/services/error';
import { AddonModQuizHelperProvider } from '../quiz-helper.service';
import type { QuizNavigationEntry } from '../quiz.records';
import { AddonModQuizProvider } from '../quiz.service';
import type { AddonModQuizGivenAnswers, QuizTakenAttempt } from './given-answers';

/** The number of the summary among the pages. */
export const SUMMARY = -1;

/** An attempt while it is taken: its questions, page by page, and the summary at its end. */
export class AddonModQuizPlayedAttempt {
  readonly questions = signal<readonly QuizQuestionRecord[]>([]);
  /** Those on the screen. With another key their fields are made anew. */
  readonly cards = computed(() =>
    this.questions().map((question) => ({ question, key: `${question.slot} ${this.drawn()}` })),
  );
  /** One of them cannot be shown. */
  readonly quizAborted = signal(false);
  readonly currentPage = signal(SUMMARY);
  readonly nextPage = signal(SUMMARY);
  readonly previousPage = computed(() => (this.taken.quiz.isSequential ? SUMMARY : this.currentPage() - 1));
  readonly navigation = signal<readonly QuizNavigationEntry[]>([]);
  /** Those that are no questions have no state. */
  readonly summaryQuestions = computed(() => this.navigation().filter(({ number }) => number));
  readonly showSummary = signal(false);
  readonly showQuestions = computed(() => this.questions().length > 0 && !this.showSummary() && !this.quizAborted());
  /** Why the attempt can only be handed in with a browser. */
  readonly preventSubmitMessages = signal<readonly string[]>([]);
  readonly canReturn = computed(() => {
    const { state, finishedOffline } = this.taken.attempt;
    return state === AddonModQuizProvider.ATTEMPT_IN_PROGRESS && !finishedOffline;
  });
  readonly endTime = computed(() => (this.canReturn() && this.taken.attempt.timedue) || undefined);
  readonly dueDateWarning = computed(() => this.quizProvider.getAttemptDueDateWarning(this.taken.attempt));

  /** Counts how often the fields were made anew. */
  private readonly drawn = signal(0);
  private readonly destroyRef = inject(DestroyRef);
  private readonly quizHelper = inject(AddonModQuizHelperProvider);
  private readonly quizProvider = inject(AddonModQuizProvider);

  constructor(
    readonly taken: QuizTakenAttempt,
    readonly answers: AddonModQuizGivenAnswers,
  ) {}

  /** Whether the learner may go to this page. */
  canOpen(page: number): boolean {
    return this.canReturn() && (!this.taken.quiz.isSequential || page === this.currentPage());
  }

  isShown(page: number): boolean {
    return !this.showSummary() && page === this.currentPage();
  }

  findPage(slot: number): number | undefined {
    return this.navigation().find((question) => question.slot === slot)?.page;
  }

  /** Goes to where the learner left it. */
  async resume(): Promise<void> {
    const { quiz, attempt, navigation, siteId } = this.taken;
    if (this.canReturn()) {
      // What cannot be read now is missed only when the learner gets there.
      await this.quizHelper.prepareOffline(quiz, this.taken, siteId).catch(() => undefined);
    }
    this.navigation.set(navigation);
    await this.answers.readRefused();
    await this.load(this.canReturn() ? attempt.currentpage : SUMMARY);
  }

  /** @param isAnew what the fields hold is forgotten: the site may not have taken it */
  async load(page: number, isAnew = false): Promise<void> {
    await (page === SUMMARY ? this.loadSummary() : this.loadPage(page, isAnew));
  }

  /** How far the questions are answered has changed since, also on this page. */
  async renewNavigation(): Promise<void> {
    await this.answers.keepTyped();
    await this.loadNavigation();
  }

  /** Whatever the site says, or does not say: it may have done that already, or have another answer by now. */
  async press({ name, value }: QuestionBehaviourButton): Promise<void> {
    const find = () =>
      this.questions().find(({ behaviourButtons }) => behaviourButtons.some((button) => button.name === name));
    const { seqCheck } = find()!;
    const buttons = { [name]: value, [seqCheck.name]: seqCheck.value };
    const known = this.answers.refusedWork().map(({ key }) => key);
    const [pressing] = await Promise.allSettled([this.answers.processAttempt({ buttons })]);
    const hasFailed = pressing.status === 'rejected';
    const isAnew = hasFailed || this.answers.refusedWork().some(({ key }) => !known.includes(key));
    const whyOld = await this.loadPage(this.currentPage(), isAnew);
    const failure: unknown = hasFailed ? pressing.reason : whyOld;
    if (failure && find()) {
      throw failure;
    }
  }

  /** Answers why the page is an old one, when it is. */
  private async loadPage(page: number, isAnew: boolean): Promise<CoreError | undefined> {
    const { quiz, attempt, preflightData, siteId } = this.taken;
    const read = await this.quizProvider.getPage(quiz, attempt, page, preflightData, siteId);
    const { questions, nextPage, whyOld } = read;
    if (this.destroyRef.destroyed) {
      // The user went back while it came. Nobody would stop the automatic saves.
      return whyOld;
    }
    const currentPage = questions[0]?.page ?? page;
    this.answers.turnTo(currentPage, questions);
    this.currentPage.set(currentPage);
    this.questions.set(questions);
    if (isAnew) {
      this.drawn.update((count) => count + 1);
    }
    this.nextPage.set(nextPage);
    this.showSummary.set(false);
    void this.quizHelper.readState(quiz, attempt, siteId).catch(() => undefined);
    return whyOld;
  }

  private async loadSummary(): Promise<void> {
    const { quiz, attempt, preflightData, siteId } = this.taken;
    await this.loadNavigation();
    const shown = { ...attempt, currentpage: this.currentPage() };
    // Once the time is over there is nothing to answer any more, in a browser neither.
    const messages = this.canReturn()
      ? await this.quizProvider.getPreventSubmitMessages(quiz, shown, this.navigation(), preflightData, siteId)
      : [];
    this.preventSubmitMessages.set(messages);
    this.answers.rest();
    this.showSummary.set(true);
    this.quizProvider.logViewAttemptSummary(attempt.id, preflightData, siteId).catch(() => undefined);
  }

  private async loadNavigation(): Promise<void> {
    const { quiz, attempt, preflightData, siteId } = this.taken;
    this.navigation.set(await this.quizProvider.getAttemptSummary(quiz, attempt, preflightData, siteId));
  }
}
