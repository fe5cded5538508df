/*
 * Shows a matching question with its own template and leaves the preparation of the question to
 * the base class.
 */
import { Component, type OnInit } from '@angular/core';
import type { MatchQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreAnswerMarkPipe } from '@core/question/answer-mark';
import { CoreQuestionBaseComponent } from '@core/question/question-base';

@Component({
  selector: 'addon-qtype-match',
  imports: [CoreAnswerMarkPipe, CoreFormatTextDirective],
  templateUrl: './match.html',
  styleUrl: './match.scss',
})
export class AddonQtypeMatchComponent extends CoreQuestionBaseComponent<MatchQuestion> implements OnInit {
  constructor() {
    super('AddonQtypeMatchComponent');
  }

  /**
   * The base reads the question here because inputs are not yet set in the constructor.
   */
  ngOnInit(): void {
    this.initMatchComponent();
  }
}
