/*
 * Ties the gap select type to its lazily loaded component and takes the handling of kept answers
 * from what types with fields in text share.
 */
import type { TextWithInputsQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { fieldsInText } from '../fields-in-text';

export const gapSelectType: CoreQuestionHandler<TextWithInputsQuestion> = {
  name: 'AddonQtypeGapSelect',
  type: 'qtype_gapselect',
  isEnabled: () => true,
  getComponent: () => () => import('./gapselect').then((m) => m.AddonQtypeGapSelectComponent),
  ...fieldsInText,
};
