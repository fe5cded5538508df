/*
 * Describes the type whose gaps stand in the question text while the items come as markup of their
 * own. Restoring and counting need the text alone, describing needs both.
 */
import type { DragIntoTextQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { describeZones, fillIn, getZoneProgress } from '../drag/drag-html';

export const dragIntoTextType: CoreQuestionHandler<DragIntoTextQuestion> = {
  name: 'AddonQtypeDdwtos',
  type: 'qtype_ddwtos',
  isEnabled: () => true,
  getComponent: () => () => import('./ddwtos').then((m) => m.AddonQtypeDdwtosComponent),
  restore: (question, answers) => ({ ...question, text: fillIn(question.text, answers) }),
  // The items are renamed because the kept answers, a map from field names to values, are called
  // answers too.
  describe: ({ text, answers: items }, answers) => describeZones(text, items, answers),
  getProgress: ({ text }, answers) => getZoneProgress(text, answers),
};
