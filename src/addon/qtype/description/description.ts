/*
 * Shows the text of the question and, if the question carries a seen field, a hidden input with
 * its name and value. The user can change nothing here, so the component just passes on what the
 * question holds.
 */
import { Component } from '@angular/core';
import type { DescriptionQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreQuestionBaseComponent } from '@core/question/question-base';

@Component({
  selector: 'addon-qtype-description',
  imports: [CoreFormatTextDirective],
  template: `
    @if (question(); as question) {
      @if (question.seenInput; as seen) {
        <input type="hidden" [name]="seen.name" [value]="seen.value" />
      }
      <core-format-text
        [isQuestion]="true"
        [text]="question.text"
        [component]="component()"
        [componentId]="componentId()"
      />
    }
  `,
})
export class AddonQtypeDescriptionComponent extends CoreQuestionBaseComponent<DescriptionQuestion> {
  constructor() {
    super('AddonQtypeDescriptionComponent');
  }
}
