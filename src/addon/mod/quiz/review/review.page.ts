import {
  Component,
  ElementRef,
  Injector,
  type OnInit,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreMoreRowsComponent, FIRST_ROWS } from '@core/components/more-rows';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import type { QuizNavigationPage } from '../navigation-modal/navigation-modal.page';
import { AddonModQuizPageArrowsComponent } from '../page-arrows/page-arrows';
import { AddonModQuizQuestionCardComponent } from '../question-card/question-card';
import { AddonModQuizHelperProvider, type QuizShownReview } from '../quiz-helper.service';
import type { QuizRecord } from '../quiz.records';
import { AddonModQuizProvider } from '../quiz.service';
import { AddonModQuizReviewSummary } from './review-summary.service';

type ShownReview = Partial<QuizShownReview> & { readonly quiz?: QuizRecord };

const ALL_PAGES = -1;

/** A finished attempt: what it was worth, and its questions with what was right and what was wrong. */
@Component({
  selector: 'page-addon-mod-quiz-review',
  imports: [
    AddonModQuizPageArrowsComponent,
    AddonModQuizQuestionCardComponent,
    CoreDateFormatPipe,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreMoreRowsComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './review.page.html',
  styleUrl: './review.page.scss',
})
export class AddonModQuizReviewPage implements OnInit, QuizNavigationPage {
  readonly attemptId = input.required<number>();
  readonly quizId = input.required<number>();
  readonly courseId = input.required<number>();
  /** The page that shows first. Missing: all at once. */
  readonly page = input<number>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly injector = inject(Injector);
  private readonly modals = inject(CoreNavigation);
  private readonly quizHelper = inject(AddonModQuizHelperProvider);
  private readonly quizProvider = inject(AddonModQuizProvider);
  private readonly summaries = inject(AddonModQuizReviewSummary);
  private readonly scrolled = viewChild.required(IonContent, { read: ElementRef<HTMLIonContentElement> });

  protected readonly component = AddonModQuizProvider.COMPONENT;
  protected readonly content = new CoreContent<ShownReview>(
    () => this.fetchData(),
    {},
    'addon.mod_quiz.errorgetattempt',
  );
  protected readonly quiz = computed(() => this.content.value().quiz);
  readonly navigation = computed(() => this.content.value().navigation ?? []);
  readonly numPages = computed(() => 1 + Math.max(...this.navigation().map(({ page }) => page), 0));
  private readonly wantedPage = linkedSignal(() => this.page() ?? ALL_PAGES);
  /** Addresses may name pages that are not there. */
  protected readonly currentPage = computed(() => Math.min(this.wantedPage(), this.numPages() - 1));
  readonly showAll = computed(() => this.currentPage() === ALL_PAGES);
  protected readonly attempt = computed(() => this.content.value().review?.attempt);
  protected readonly summary = computed(() => {
    const { quiz, review } = this.content.value();
    return quiz && review && this.summaries.describe(quiz, review);
  });
  protected readonly questions = computed(() =>
    (this.content.value().review?.questions ?? [])
      .filter(({ page }) => this.showAll() || page === this.currentPage())
      .map((question) => ({
        question,
        stateClass: this.navigation().find(({ slot }) => slot === question.slot)?.stateClass,
      })),
  );
  protected readonly rows = signal(FIRST_ROWS);
  protected readonly hasNext = computed(() => !this.showAll() && this.currentPage() + 1 < this.numPages());

  async ngOnInit(): Promise<void> {
    await this.content.load();
    if (this.attempt()) {
      this.quizProvider.logViewAttemptReview(this.attemptId()).catch(() => undefined);
    }
  }

  protected readonly showNavigation = action(() =>
    this.modals.openModal('AddonModQuizNavigationModalPage', { page: this, isReview: true }),
  );

  canOpen(): boolean {
    return true;
  }

  isShown(page: number): boolean {
    return page === this.currentPage();
  }

  /** With a slot it comes to that question. While all of them show, they go on to do so. */
  changePage(page: number, slot?: number): void {
    this.show(this.showAll() ? ALL_PAGES : page, slot);
  }

  /** All questions at once, or page by page. */
  switchMode(): void {
    this.show(this.showAll() ? 0 : ALL_PAGES);
  }

  protected refreshData(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.quizProvider.invalidateContent());
  }

  private async fetchData(): Promise<ShownReview> {
    const quiz = await this.quizProvider.getQuiz(this.courseId(), this.quizId());
    return { quiz, ...(await this.quizHelper.getReview(this.attemptId())) };
  }

  private show(page: number, slot?: number): void {
    this.wantedPage.set(page);
    // The question may stand below those that are drawn so far.
    this.rows.set(slot === undefined ? FIRST_ROWS : Infinity);
    const selector = slot === undefined ? '.questions' : `#addon-mod_quiz-question-${slot}`;
    const scroll = () => this.domUtils.scrollToElementBySelector(this.scrolled().nativeElement, selector);
    afterNextRender(scroll, { injector: this.injector });
  }
}
