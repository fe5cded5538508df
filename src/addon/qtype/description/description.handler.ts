/*
 * Describes a type with nothing to answer: it has a component, but neither restores answers nor
 * reports progress.
 */
import type { DescriptionQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';

export const descriptionType: CoreQuestionHandler<DescriptionQuestion> = {
  name: 'AddonQtypeDescription',
  type: 'qtype_description',
  isEnabled: () => true,
  getComponent: () => () => import('./description').then((m) => m.AddonQtypeDescriptionComponent),
};
