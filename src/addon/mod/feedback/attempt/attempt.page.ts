/*
 * Shows one response to a feedback, item by item. The response comes in whole as an input, so that
 * only the items are fetched here, from the feedback provider. The helper turns each item into its
 * form without an answer, and then the item gets the printed answer that has the same item id.
 * Loading starts in ngOnInit.
 */
import { Component, type OnInit, inject, input } from '@angular/core';
import type { Markup } from '@contract/common';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { CoreContent } from '@core/services/content';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModFeedbackHelperProvider } from '../feedback-helper.service';
import type { AddonModFeedbackAttempt, AddonModFeedbackItem } from '../feedback.records';
import { AddonModFeedbackProvider } from '../feedback.service';

interface AnsweredItem extends AddonModFeedbackItem {
  /** The answer, or the text of a label. */
  readonly submittedValue?: Markup;
}

/** One response: every question, with what was answered. */
@Component({
  selector: 'page-addon-mod-feedback-attempt',
  imports: [
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CoreMarkRequiredDirective,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonContent,
  ],
  templateUrl: './attempt.page.html',
  styleUrl: './attempt.page.scss',
})
export class AddonModFeedbackAttemptPage implements OnInit {
  readonly feedbackId = input.required<number>();
  readonly attempt = input.required<AddonModFeedbackAttempt>();
  readonly moduleId = input<number>();

  protected readonly component = AddonModFeedbackProvider.COMPONENT;

  private readonly feedbacks = inject(AddonModFeedbackProvider);
  private readonly helper = inject(AddonModFeedbackHelperProvider);

  protected readonly items = new CoreContent<readonly AnsweredItem[]>(
    () => this.fetchData(),
    [],
    'core.course.errorgetmodule',
  );

  ngOnInit(): void {
    // Loading waits for this hook, because required inputs cannot be read yet while the fields are
    // being set.
    void this.items.load();
  }

  private async fetchData(): Promise<AnsweredItem[]> {
    // Maps item ids to printed answers, so that an item without a response finds undefined rather
    // than failing.
    const answers = new Map(this.attempt().responses.map(({ id, printval }) => [id, printval]));
    const { items } = await this.feedbacks.getItems(this.feedbackId());
    return items.map((item) => {
      const shown = this.helper.getItemForm(item, true);
      // A label is no question and gets its own text, in which getItemForm has already replaced
      // the file addresses.
      return { ...shown, submittedValue: item.typ === 'label' ? shown.presentation : answers.get(item.id) };
    });
  }
}
