/*
 * Shows one question with its control and derives the message about its answer from signals that
 * the item carries. The form sets these marks when the user tries to go on, and any input inside
 * the question clears them again. The message and the class for a wrong answer follow by
 * themselves.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRecaptchaComponent } from '@core/components/recaptcha/recaptcha';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreNumberFieldDirective } from '@core/directives/number-field';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { hasNoNumber } from '../feedback-helper.service';
import type { AddonModFeedbackItem } from '../feedback.records';

/**
 * Shared by all questions, so that each gets an id of its own even when several forms are open;
 * the first ends in 1.
 */
let lastId = 0;

/** One item of a form with its control, and what is wrong with the answer. */
@Component({
  selector: 'addon-mod-feedback-question',
  imports: [
    CoreFormatTextDirective,
    CoreInputErrorsComponent,
    CoreMarkRequiredDirective,
    CoreNoteComponent,
    CoreNumberFieldDirective,
    CoreRecaptchaComponent,
    CoreTranslatePipe,
    NgTemplateOutlet,
  ],
  templateUrl: './question.html',
  styleUrl: './question.scss',
  host: { '[class.wrong]': '!!error()', '(input)': 'forgetError()' },
})
export class AddonModFeedbackQuestionComponent {
  /**
   * The same object that the form holds, so clearing a mark here clears it there too.
   */
  readonly item = input.required<AddonModFeedbackItem>();
  readonly isPreview = input(false);
  /** Under these the files of texts are kept. */
  readonly component = input<string>();
  readonly componentId = input<number>();

  private readonly app = inject(CoreAppProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  protected readonly id = `addon-mod_feedback-question-${++lastId}`;
  protected readonly isOnline = computed(() => this.app.isOnline());
  protected readonly error = computed(() => {
    const { isEmpty, hasError, value, rangefrom, rangeto } = this.item();
    // Comes first because hasError stands for both faults, and a range would not help with
    // something that is no number.
    if (hasError() && hasNoNumber(this.item())) {
      return this.lang.instant('core.login.invalidvalue');
    }
    if (hasError()) {
      // Only a missing end is left out, so 0 stays: 0 and 5 give [0, 5], while a lower end of 1
      // alone gives [1].
      const range = [rangefrom, rangeto].filter((end) => end !== undefined).join(', ');
      return `${this.lang.instant('addon.mod_feedback.numberoutofrange')} [${range}]`;
    }
    // A captcha is answered elsewhere.
    return isEmpty() && !value().trim() ? this.lang.instant('core.required') : '';
  });

  /** Whether the new answer will do shows when the user goes on. */
  protected forgetError(): void {
    // Both marks go, whichever was set, so the message disappears with the first change and not
    // only once the answer is right.
    this.item().isEmpty.set(false);
    this.item().hasError.set(false);
  }

  protected textOf(label: string): string {
    return this.textUtils.cleanTags(label);
  }
}
