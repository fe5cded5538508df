/*
 * Draws a field for a free text, or the finished text when it is read-only, and tells only whether
 * something was written.
 */
import { html } from 'hono/html';
import { isBlank } from '../../../is-blank';
import type { AnyQuestionPlan, QuestionType } from './question-type';

export interface EssayPlan extends AnyQuestionPlan {
  type: 'essay';
  format: 'plain' | 'monospaced' | 'html';
  /** Files belong to the answer, too. */
  takesFiles?: boolean;
}

export const essay: QuestionType<EssayPlan> = {
  draw({ plan: { format, takesFiles = false }, slot, readOnly, nameOf }) {
    const text = slot.answers['answer'] ?? '';
    const isPlainText = format !== 'html';
    // Plain text is escaped before its line breaks become `<br />`. The other way round, those
    // tags would be escaped too and show up as text.
    return {
      ...(readOnly
        ? { answer: isPlainText ? String(html`${text}`).replaceAll('\n', '<br />') : text }
        : {
            textarea: { name: nameOf('answer'), text },
            formatInput: { name: nameOf('format'), value: isPlainText ? '2' : '1' },
          }),
      isPlainText,
      isMonospaced: format === 'monospaced',
      hasDraftFiles: false,
      allowsAttachments: takesFiles && !readOnly,
      attachments: [],
    };
  },

  // Gives no `part`, as no points can be worked out here. Spaces alone count as no answer.
  mark({ format }, { answer = '' }) {
    const isEmpty = format === 'html' ? isBlank(answer) : answer.trim() === '';
    return { state: isEmpty ? 'none' : 'complete' };
  },
};
