import type { Question, QuestionBehaviourButton } from '@contract/questions';
import type { QuizAnswers } from '@contract/quiz';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';

export type { QuestionBehaviourButton, QuizAnswers };

/** One question of an attempt, as the site sends it. */
export type QuizQuestionRecord = Question;

/** What the components of types and behaviours get. */
export interface QuestionComponentInputs {
  readonly question: QuizQuestionRecord;
  /** The feature and the item under which the files of the question are kept. */
  readonly component: string;
  readonly componentId: number;
  readonly attemptId: number;
  /** The answers stay on the device for now. */
  readonly offlineEnabled: boolean;
  readonly buttonClicked: (button: QuestionBehaviourButton) => void;
  readonly onAbort: () => void;
}

/** How far a question is answered: not at all, in part, or so that it can be marked. */
export type CoreQuestionProgress = 'todo' | 'incomplete' | 'complete';

/** One type of question. */
export interface CoreQuestionHandler<Type extends QuizQuestionRecord = QuizQuestionRecord> extends CoreDelegateHandler {
  /** "qtype_" and the type. */
  readonly type: string;
  getComponent(question: QuizQuestionRecord): CoreComponentLoader | undefined;
  /** The question with answers that this device kept, as if the site had sent them. */
  restore?(question: Type, answers: QuizAnswers): Type;
  /** Why the question can only be answered in a browser, if that is so: a translation key. */
  getPreventSubmitMessage?(question: Type): string | undefined;
  /** What was answered, as HTML. Missing, or nothing: what stands in the fields says it. */
  describe?(question: Type, answers: QuizAnswers): string | undefined;
  /** Missing: the type has nothing to answer. */
  getProgress?(question: Type, answers: QuizAnswers): CoreQuestionProgress;
}

/** How a question is answered and marked. */
export interface CoreQuestionBehaviourHandler extends CoreDelegateHandler {
  /** The name of the behaviour. */
  readonly type: string;
  /** What the behaviour adds to a question. */
  getComponents(question: QuizQuestionRecord): readonly CoreComponentLoader[];
}
