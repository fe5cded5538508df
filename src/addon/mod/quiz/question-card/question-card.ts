/*
 * Shows a question under a heading, with its state and mark where it has them, and leaves the
 * question itself to the core component. It keeps no state of its own: data comes in through the
 * inputs, and both events of the inner component are passed on for the parent to act on.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import type { QuestionBehaviourButton, QuizQuestionRecord } from '@core/question/question.records';
import { CoreQuestionComponent } from '@core/question/question/question';
import { AddonModQuizProvider } from '../quiz.service';

/** One question of an attempt, with its number, its state and its marks. */
@Component({
  selector: 'addon-mod-quiz-question-card',
  imports: [CoreFormatTextDirective, CoreQuestionComponent],
  template: `
    <article class="core-card" [id]="'addon-mod_quiz-question-' + question().slot">
      <header>
        <h2>{{ title() }}</h2>
        @if (question().status || question().readableMark) {
          <small>
            @if (question().status) {
              <span [class]="stateClass() && ['core-badge', stateClass()]">{{ question().status }}</span>
            }
            @if (question().readableMark) {
              <core-format-text [text]="question().readableMark" />
            }
          </small>
        }
      </header>
      <core-question
        [question]="question()"
        [component]="component"
        [componentId]="componentId()"
        [attemptId]="attemptId()"
        [offlineEnabled]="offlineEnabled()"
        (onAbort)="onAbort.emit()"
        (buttonClicked)="buttonClicked.emit($event)"
      />
    </article>
  `,
  styleUrl: './question-card.scss',
})
export class AddonModQuizQuestionCardComponent {
  /**
   * The slot becomes part of the element id in the template. The player page scrolls to a question
   * by that same id, so both must change together.
   */
  readonly question = input.required<QuizQuestionRecord>();
  readonly componentId = input.required<number>();
  readonly attemptId = input.required<number>();
  readonly offlineEnabled = input(false);
  /** The style of the state, once the question is marked. */
  readonly stateClass = input('');
  readonly buttonClicked = output<QuestionBehaviourButton>();
  readonly onAbort = output<void>();

  private readonly lang = inject(CoreLangProvider);

  /**
   * A template reaches only members of its class, so the static constant is repeated here.
   */
  protected readonly component = AddonModQuizProvider.COMPONENT;
  /**
   * Number 3 gives the text of 'core.question.questionno' with 3 as $a. Without a number, or with
   * 0, the text is that of 'core.question.information'.
   */
  protected readonly title = computed(() => {
    const { number } = this.question();
    return this.lang.instant(`core.question.${number ? 'questionno' : 'information'}`, { $a: number });
  });
}
