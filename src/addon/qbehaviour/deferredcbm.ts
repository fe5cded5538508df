/*
 * Renders one radio button for each certainty option that the question carries and checks the one
 * whose value equals the stored selection. The component keeps no state of its own: a choice lives
 * in the DOM, in inputs that take their names and values from the options. Without options, or
 * with an empty list, nothing is rendered, not even the legend.
 */
import { Component } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreQuestionBaseComponent } from '@core/question/question-base';

/** Asks how sure the user is of the answer. */
@Component({
  selector: 'addon-qbehaviour-deferredcbm',
  imports: [CoreFormatTextDirective, CoreTranslatePipe],
  template: `
    @if (question().behaviourCertaintyOptions?.length) {
      <fieldset class="core-choices">
        <legend class="addon-qbehaviour-deferredcbm-certainty-title">
          {{ 'core.question.certainty' | translate }}
        </legend>
        @for (option of question().behaviourCertaintyOptions; track option.id) {
          <label>
            <input
              type="radio"
              [id]="option.id"
              [name]="option.name"
              [value]="option.value"
              [checked]="option.value === question().behaviourCertaintySelected"
              [disabled]="option.disabled"
            />
            <core-format-text [text]="option.text" [component]="component()" [componentId]="componentId()" />
          </label>
        }
      </fieldset>
    }
  `,
})
export class AddonQbehaviourDeferredCbmComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQbehaviourDeferredCbmComponent');
  }
}
