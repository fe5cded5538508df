import type { EssayQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';

export const essayType: CoreQuestionHandler<EssayQuestion> = {
  name: 'AddonQtypeEssay',
  type: 'qtype_essay',
  isEnabled: () => true,
  getComponent: () => () => import('./essay').then((m) => m.AddonQtypeEssayComponent),
  restore: ({ textarea, ...question }, answers) => ({
    ...question,
    textarea: textarea && { ...textarea, text: answers[textarea.name] ?? textarea.text },
  }),
  getProgress: ({ textarea }, answers) => (textarea && answers[textarea.name]?.trim() ? 'complete' : 'todo'),
};
