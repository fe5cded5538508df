/*
 * Lets a teacher read one submission and grade it on the same page. The page provides the grade
 * form, so components inside it can inject the same instance, which lives as long as the page
 * does. The button in the header sends the form through `submitGrade`, after which the page either
 * reloads the submission or is removed from its stack. Pulling down and deciding about a refused
 * grade reload the same submission component.
 */
import { Component, computed, inject, input, viewChild } from '@angular/core';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModAssignGradeForm } from '../grading/grade-form';
import { AddonModAssignSubmissionComponent } from '../submission/submission';

/** What one learner has handed in, which a teacher reads and grades here. */
@Component({
  selector: 'page-addon-mod-assign-submission-review',
  imports: [
    AddonModAssignSubmissionComponent,
    CoreOlderDraftComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreRefusedWorkComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  template: `
    <core-page-header>
      {{ title() }}
      @if (form.canSaveGrades()) {
        <ion-button end fill="clear" [disabled]="submitGrade.running()" (click)="submitGrade()">
          {{ 'core.done' | translate }}
        </ion-button>
      }
    </core-page-header>
    <ion-content>
      <core-refresher [disabled]="!submission().loaded()" (pulled)="refreshSubmission($event)" />
      <div class="core-column">
        @for (work of form.refused(); track work.key) {
          <core-refused-work [work]="work" [newer]="form.teamGrades()" (settled)="settled()" />
        }
        @if (form.saved(); as saved) {
          <core-older-draft [writing]="form.writing" [original]="saved" (taken)="form.fill($event)" />
        }
        <addon-mod-assign-submission
          [courseId]="courseId()"
          [moduleId]="moduleId()"
          [submitId]="submitId()"
          [blindId]="blindId()"
          [showGrade]="showGrade()"
        />
      </div>
    </ion-content>
  `,
  providers: [AddonModAssignGradeForm],
})
export class AddonModAssignSubmissionReviewPage {
  readonly courseId = input.required<number>();
  readonly moduleId = input.required<number>();
  /** Whose submission it is. */
  readonly submitId = input.required<number>();
  /** The number under which a hidden learner appears. */
  readonly blindId = input<number>();
  /** Whether the grade shows first. */
  readonly showGrade = input(false);

  private readonly page = inject(CorePage);
  /**
   * The template draws this component without a condition, so the required query has a result as
   * soon as the view is created. `title` and the refresher depend on that.
   */
  protected readonly submission = viewChild.required(AddonModAssignSubmissionComponent);
  protected readonly form = inject(AddonModAssignGradeForm);
  /**
   * Empty while the submission component has no view to show yet.
   */
  protected readonly title = computed(() => this.submission().view()?.assign.name ?? '');

  constructor() {
    // Registered in the constructor, so the form is asked about leaving from the start.
    this.page.checkBeforeLeaving(() => this.form.canLeave());
  }

  protected readonly submitGrade = action(async () => {
    // A false result ends the action here: the page stays open and nothing is reloaded.
    if (!(await this.form.submit())) {
      return;
    }
    // In the `beside` pane the page stays and reads the new state. Elsewhere it closes, unless the
    // grade was refused: then it stays open, where the template can list the refused work.
    // `isRefused` is asked only when the pane is not `beside`.
    if (this.page.stack.pane() === 'beside' || (await this.form.isRefused())) {
      await this.submission().reloadSubmission();
    } else {
      await this.page.stack.remove(this.page);
    }
  });

  /** The user has decided about a grade that the site did not take. */
  protected async settled(): Promise<void> {
    this.form.tell();
    await this.submission().reloadSubmission();
  }

  protected readonly refreshSubmission = action(async (refresher: CoreRefresher) => {
    // The reload comes first, so that the refresher keeps turning until the new content is there.
    await this.submission().reloadSubmission();
    refresher.complete();
  });
}
