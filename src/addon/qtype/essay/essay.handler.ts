/*
 * Tells the app how to load, restore, sum up and check an essay question, with kept answers looked
 * up by the textarea's name.
 */
import type { EssayQuestion } from '@contract/questions';
import { escapeHtml } from '@core/services/escape-html';
import type { CoreQuestionHandler } from '@core/question/question.records';

export const essayType: CoreQuestionHandler<EssayQuestion> = {
  name: 'AddonQtypeEssay',
  type: 'qtype_essay',
  isEnabled: () => true,
  getComponent: () => () => import('./essay').then((m) => m.AddonQtypeEssayComponent),
  // A kept empty answer still replaces the text; only a missing one doesn't.
  restore: ({ textarea, ...question }, answers) => ({
    ...question,
    textarea: textarea && { ...textarea, text: answers[textarea.name] ?? textarea.text },
  }),
  getPreventSubmitMessage({ textarea, hasDraftFiles, allowsAttachments }) {
    if (textarea && hasDraftFiles) {
      return 'core.question.errorinlinefilesnotsupported';
    }
    return allowsAttachments ? 'core.question.errorattachmentsnotsupported' : undefined;
  },
  // Needs a textarea. Escaping comes first, or the inserted line breaks would be escaped too.
  describe: ({ textarea, isPlainText }, { [textarea!.name]: text = '' }) =>
    isPlainText ? escapeHtml(text).replaceAll('\n', '<br>') : text,
  // Blank space alone counts as unanswered.
  getProgress: ({ textarea }, answers) => (textarea && answers[textarea.name]?.trim() ? 'complete' : 'todo'),
};
