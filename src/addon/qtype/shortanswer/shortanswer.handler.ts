/*
 * Restores a short answer under the name of its input and tells whether it is given.
 */
import type { ShortAnswerQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';

export const shortAnswerType: CoreQuestionHandler<ShortAnswerQuestion> = {
  name: 'AddonQtypeShortAnswer',
  type: 'qtype_shortanswer',
  isEnabled: () => true,
  getComponent: () => () => import('./shortanswer').then((m) => m.AddonQtypeShortAnswerComponent),
  restore: ({ input, ...question }, answers) => ({
    ...question,
    input: { ...input, value: answers[input.name] ?? '' },
  }),
  // Spaces alone trim to an empty text and leave the question to do.
  getProgress: ({ input }, answers) => (answers[input.name]?.trim() ? 'complete' : 'todo'),
};
