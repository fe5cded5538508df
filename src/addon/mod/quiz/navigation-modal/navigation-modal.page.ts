import { NgTemplateOutlet } from '@angular/common';
import { Component, type Signal, inject, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonContent } from '@ionic/angular/ion-content';
import type { QuizNavigationEntry } from '../quiz.records';

/** What the modal shows of the page that opens it, and what it asks of it. */
export interface QuizNavigationPage {
  readonly navigation: Signal<readonly QuizNavigationEntry[]>;
  /** Whether the learner may go there now. */
  canOpen(page: number): boolean;
  isShown(page: number): boolean;
  changePage(page: number, slot?: number): unknown;
  /** Of a review, which shows its questions all at once or page by page. */
  readonly numPages?: Signal<number>;
  readonly showAll?: Signal<boolean>;
  switchMode?(): void;
}

/** Lists the questions of an attempt, to jump to any of them. */
@Component({
  selector: 'page-addon-mod-quiz-navigation-modal',
  imports: [CoreCloseButtonComponent, CorePageHeaderComponent, CoreTranslatePipe, IonContent, NgTemplateOutlet],
  templateUrl: './navigation-modal.page.html',
  styleUrl: './navigation-modal.page.scss',
})
export class AddonModQuizNavigationModalPage {
  readonly page = input.required<QuizNavigationPage>();
  readonly isReview = input(false);

  private readonly modal = inject(CoreModal);

  protected readonly closeModal = action(() => this.modal.close());

  /** The page is asked once the modal is gone: what it shows then belongs to it. */
  protected readonly loadPage = action(async (page: number, slot?: number) => {
    await this.modal.close();
    this.page().changePage(page, slot);
  });

  protected readonly switchMode = action(async () => {
    await this.modal.close();
    this.page().switchMode?.();
  });
}
