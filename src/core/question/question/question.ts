/*
 * Chooses the components that show a question and its behaviour, and gathers what they need in one
 * object. The choice comes from two delegates, which are asked with the question record. Inputs
 * flow down through that object, and button presses and aborts come back through its two
 * callbacks, which this component emits as its own outputs.
 */
import { Component, ViewEncapsulation, computed, inject, input, output } from '@angular/core';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';
import { CoreQuestionBehaviourDelegate } from '../behaviour-delegate.service';
import { CoreQuestionDelegate } from '../question-delegate.service';
import type { QuestionBehaviourButton, QuestionComponentInputs, QuizQuestionRecord } from '../question.records';

/** One question of an attempt, whatever its type. It stands in the form from which its page reads the answers. */
@Component({
  selector: 'core-question',
  imports: [CoreDynamicComponent, CoreFormatTextDirective, CoreTranslatePipe, IonButton],
  templateUrl: './question.html',
  styleUrl: './question.scss',
  encapsulation: ViewEncapsulation.None,
})
export class CoreQuestionComponent {
  readonly question = input.required<QuizQuestionRecord>();
  readonly component = input.required<string>();
  readonly componentId = input.required<number>();
  readonly attemptId = input.required<number>();
  readonly offlineEnabled = input(false);
  readonly buttonClicked = output<QuestionBehaviourButton>();
  readonly onAbort = output<void>();

  private readonly delegate = inject(CoreQuestionDelegate);
  private readonly behaviours = inject(CoreQuestionBehaviourDelegate);

  /**
   * Signals compare objects by identity, so a record changed in place does not lead to a new
   * choice. The page has to pass a new record for that.
   */
  protected readonly componentClass = computed(() => this.delegate.getComponentForQuestion(this.question()));
  protected readonly behaviourComponents = computed(() => this.behaviours.getBehaviourComponents(this.question()));
  /**
   * A change of any of the five inputs read here makes a new object; the old one is not updated.
   */
  protected readonly data = computed<QuestionComponentInputs>(() => ({
    question: this.question(),
    component: this.component(),
    componentId: this.componentId(),
    attemptId: this.attemptId(),
    offlineEnabled: this.offlineEnabled(),
    // An arrow function, so that `this` remains this component when another one calls it.
    buttonClicked: (button) => this.buttonClicked.emit(button),
    onAbort: () => this.onAbort.emit(),
  }));
}
