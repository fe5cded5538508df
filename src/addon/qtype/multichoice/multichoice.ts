/*
 * Draws a multiple-choice question and decides whether its options may stand in a row.
 */
import { Component, type OnInit, computed } from '@angular/core';
import type { MultichoiceQuestion } from '@contract/questions';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreAnswerMarkPipe } from '@core/question/answer-mark';
import { CoreQuestionBaseComponent } from '@core/question/question-base';

@Component({
  selector: 'addon-qtype-multichoice',
  imports: [CoreAnswerMarkPipe, CoreFormatTextDirective],
  templateUrl: './multichoice.html',
  styleUrl: './multichoice.scss',
})
export class AddonQtypeMultichoiceComponent extends CoreQuestionBaseComponent<MultichoiceQuestion> implements OnInit {
  /** Single choices may stand side by side. */
  protected readonly isRow = computed(() => {
    const { multi, display } = this.question();
    // Three characters decide, in either case: '(H) Yes' gives '(h)' and a row, while no display
    // text or a leading space gives a column.
    return !multi && (display ?? '').slice(0, 3).toLowerCase() === '(h)';
  });

  constructor() {
    super('AddonQtypeMultichoiceComponent');
  }

  ngOnInit(): void {
    // Angular has bound the inputs by now, which it has not in the constructor.
    this.initMultichoiceComponent();
  }
}
