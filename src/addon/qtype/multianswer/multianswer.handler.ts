/*
 * Ties the multianswer type to its component, with the shared handling of kept answers.
 */
import type { TextWithInputsQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { fieldsInText } from '../fields-in-text';

export const multiAnswerType: CoreQuestionHandler<TextWithInputsQuestion> = {
  name: 'AddonQtypeMultiAnswer',
  type: 'qtype_multianswer',
  isEnabled: () => true,
  // The import runs only when the inner function is called.
  getComponent: () => () => import('./multianswer').then((m) => m.AddonQtypeMultiAnswerComponent),
  ...fieldsInText,
};
