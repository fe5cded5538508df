/*
 * Describes the type whose items are dropped on a picture. Places and items share the one string
 * ddArea, which is why describing passes it twice. Answers are written into that markup and
 * counted by the field names in it.
 */
import type { DragOntoImageQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { describeZones, fillIn, getZoneProgress } from '../drag/drag-html';

export const dragOntoImageType: CoreQuestionHandler<DragOntoImageQuestion> = {
  name: 'AddonQtypeDdImageOrText',
  type: 'qtype_ddimageortext',
  isEnabled: () => true,
  getComponent: () => () => import('./ddimageortext').then((m) => m.AddonQtypeDdImageOrTextComponent),
  restore: (question, answers) => ({ ...question, ddArea: fillIn(question.ddArea, answers) }),
  describe: ({ ddArea }, answers) => describeZones(ddArea, ddArea, answers),
  getProgress: ({ ddArea }, answers) => getZoneProgress(ddArea, answers),
};
