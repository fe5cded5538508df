/*
 * Shows a calculated question through its template, with the shared text input as a building
 * block. It adds no logic of its own: the base class prepares the question.
 */
import { Component, type OnInit } from '@angular/core';
import type { CalculatedQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreQuestionBaseComponent } from '@core/question/question-base';
import { AddonQtypeTextInputComponent } from '../text-input';

@Component({
  selector: 'addon-qtype-calculated',
  imports: [AddonQtypeTextInputComponent, CoreFormatTextDirective, CoreTranslatePipe],
  templateUrl: './calculated.html',
  styleUrl: './calculated.scss',
})
export class AddonQtypeCalculatedComponent extends CoreQuestionBaseComponent<CalculatedQuestion> implements OnInit {
  constructor() {
    super('AddonQtypeCalculatedComponent');
  }

  /**
   * The question is an input, which Angular sets after the constructor has run, so this step
   * cannot move up there.
   */
  ngOnInit(): void {
    this.initCalculatedComponent();
  }
}
