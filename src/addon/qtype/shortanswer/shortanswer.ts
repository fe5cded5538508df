/*
 * Shows the text of a short answer question with the shared one-line field below it. The field
 * gets the question's input record, which brings its name, value, mark and read-only state.
 */
import { Component, type OnInit } from '@angular/core';
import type { ShortAnswerQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreQuestionBaseComponent } from '@core/question/question-base';
import { AddonQtypeTextInputComponent } from '../text-input';

@Component({
  selector: 'addon-qtype-shortanswer',
  imports: [AddonQtypeTextInputComponent, CoreFormatTextDirective],
  template: `
    @if (question(); as question) {
      <core-format-text
        [isQuestion]="true"
        class="core-question-text"
        [text]="question.text"
        [component]="component()"
        [componentId]="componentId()"
      />
      <addon-qtype-text-input [field]="question.input" />
    }
  `,
})
export class AddonQtypeShortAnswerComponent extends CoreQuestionBaseComponent<ShortAnswerQuestion> implements OnInit {
  constructor() {
    super('AddonQtypeShortAnswerComponent');
  }

  ngOnInit(): void {
    // The set-up has to wait for this hook, since the inputs are not bound in the constructor.
    this.initInputTextComponent();
  }
}
