/*
 * Shows the answers to one question of a feedback. Everything is derived from the `item` input:
 * the non-empty texts, the part of them that is drawn, and the average as a string. Only the
 * number of drawn rows is state of its own, and it starts over with each new item.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { CoreChartCountsComponent } from '@core/components/chart/counts';
import { CoreMoreRowsComponent, FIRST_ROWS } from '@core/components/more-rows';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { AddonModFeedbackAnalysisItem } from '../feedback.records';

/** A question with all that was answered to it. */
@Component({
  selector: 'addon-mod-feedback-analysis',
  imports: [CoreChartCountsComponent, CoreFormatTextDirective, CoreMoreRowsComponent, CoreTranslatePipe],
  templateUrl: './analysis.html',
  styleUrl: './analysis.scss',
})
export class AddonModFeedbackAnalysisComponent {
  readonly item = input.required<AddonModFeedbackAnalysisItem>();
  /** Under these the files of texts are kept. */
  readonly component = input<string>();
  readonly componentId = input<number>();

  private readonly lang = inject(CoreLangProvider);

  /**
   * Empty answers go before the cut, so they take up no rows.
   */
  protected readonly texts = computed(() => this.item().data.filter((text) => text));
  /**
   * Linked to the item so that rows opened for one question do not carry over to the next.
   */
  protected readonly rows = linkedSignal({ source: this.item, computation: () => FIRST_ROWS });
  protected readonly shownTexts = computed(() => this.texts().slice(0, this.rows()));
  protected readonly average = computed(() => {
    const { average, template } = this.item();
    const format = { minimumFractionDigits: 2, maximumFractionDigits: 2 };
    // A numeric question shows even an average of 0, as 0.00; elsewhere 0 or a missing average
    // gives an empty string.
    return average || template === 'numeric' ? (average ?? 0).toLocaleString(this.lang.locales(), format) : '';
  });
}
