import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModQuizHelperProvider } from '../quiz-helper.service';
import type { QuizAttemptDetails, QuizRecord } from '../quiz.records';
import { AddonModQuizProvider } from '../quiz.service';

interface ShownAttempt {
  readonly quiz?: QuizRecord;
  readonly attempt?: QuizAttemptDetails;
  readonly canReview?: boolean;
}

/** What the user has reached in one attempt, and the way to its questions. */
@Component({
  selector: 'page-addon-mod-quiz-attempt',
  imports: [
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './attempt.page.html',
})
export class AddonModQuizAttemptPage implements OnInit {
  readonly attemptId = input.required<number>();
  readonly quizId = input.required<number>();
  readonly courseId = input.required<number>();

  private readonly navCtrl = inject(CoreNavController);
  private readonly quizHelper = inject(AddonModQuizHelperProvider);
  private readonly quizProvider = inject(AddonModQuizProvider);

  protected readonly component = AddonModQuizProvider.COMPONENT;
  protected readonly content = new CoreContent<ShownAttempt>(
    () => this.fetchQuizData(),
    {},
    'addon.mod_quiz.errorgetattempt',
  );
  protected readonly quiz = computed(() => this.content.value().quiz);
  protected readonly attempt = computed(() => this.content.value().attempt);
  protected readonly canReview = computed(() => this.content.value().canReview);

  protected readonly openReview = action(() =>
    this.navCtrl.push('AddonModQuizReviewPage', {
      courseId: this.courseId(),
      quizId: this.quizId(),
      attemptId: this.attemptId(),
    }),
  );

  ngOnInit(): void {
    void this.content.load();
  }

  protected doRefresh(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.quizProvider.invalidateContent());
  }

  private async fetchQuizData(): Promise<ShownAttempt> {
    const quiz = await this.quizProvider.getQuiz(this.courseId(), this.quizId());
    const [attempt, canReview] = await Promise.all([
      this.quizHelper.getAttemptDetails(quiz, this.attemptId()),
      this.quizHelper.canReview(quiz),
    ]);
    return { quiz, attempt, canReview };
  }
}
