/*
 * Draws a one-line answer as a native input, whose name and value the surrounding form can read.
 * When the field is read-only, the input is disabled and hidden, and a span with the role of a
 * textbox shows the value instead. Both carry the mark as a class and as a description for screen
 * readers.
 */
import { Component, input } from '@angular/core';
import type { QuestionInput } from '@contract/questions';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreAnswerMarkPipe } from '@core/question/answer-mark';

/** The field for an answer of one line. */
@Component({
  selector: 'addon-qtype-text-input',
  imports: [CoreAnswerMarkPipe, CoreTranslatePipe],
  template: `
    <div class="core-field">
      <input
        type="text"
        autocapitalize="off"
        autocomplete="off"
        autocorrect="off"
        spellcheck="false"
        [name]="field().name"
        [value]="field().value"
        [disabled]="field().readOnly"
        [hidden]="field().readOnly"
        [class]="field().correctClass"
        [placeholder]="'core.question.answer' | translate"
        [attr.aria-label]="'core.question.answer' | translate"
        [attr.aria-description]="field().correctClass | coreAnswerMark"
      />
      @if (field().readOnly) {
        <span
          role="textbox"
          aria-readonly="true"
          [class]="['core-question-closed', field().correctClass]"
          [attr.aria-label]="'core.question.answer' | translate"
          [attr.aria-description]="field().correctClass | coreAnswerMark"
          >{{ field().value }}</span
        >
      }
    </div>
  `,
})
export class AddonQtypeTextInputComponent {
  /**
   * The value is written to the input only when the bound value changes, so typed text stays until
   * then.
   */
  readonly field = input.required<QuestionInput>();
}
