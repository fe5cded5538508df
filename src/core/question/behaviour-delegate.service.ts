/*
 * Finds the enabled handler whose type equals the name of a question's behaviour, and passes on
 * the components that it adds.
 */
import { Injectable } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreQuestionBehaviourHandler, QuizQuestionRecord } from './question.records';

/** The behaviours of questions that the app knows. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionBehaviourDelegate extends CoreDelegateBase<CoreQuestionBehaviourHandler> {
  constructor() {
    super('CoreQuestionBehaviourDelegate');
  }

  /**
   * An unknown behaviour gives an empty list, the same as a handler that adds nothing;
   * isBehaviourSupported tells them apart.
   */
  getBehaviourComponents(question: QuizQuestionRecord): readonly CoreComponentLoader[] {
    return this.findHandler(question.preferredBehaviour)?.getComponents(question) ?? [];
  }

  isBehaviourSupported(behaviour: string): boolean {
    return this.findHandler(behaviour) !== undefined;
  }

  /**
   * The names are compared without a prefix, unlike those of question types.
   */
  private findHandler(behaviour: string): CoreQuestionBehaviourHandler | undefined {
    return [...this.enabledHandlers().values()].find(({ type }) => type === behaviour);
  }
}
