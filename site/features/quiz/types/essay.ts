import type { AnyQuestionPlan, QuestionType } from './question-type';

export interface EssayPlan extends AnyQuestionPlan {
  type: 'essay';
  format: 'plain' | 'monospaced' | 'html';
}

export const essay: QuestionType<EssayPlan> = {
  draw({ plan: { format }, slot, readOnly, nameOf }) {
    const text = slot.answers['answer'] ?? '';
    const isPlainText = format !== 'html';
    return {
      ...(readOnly
        ? { answer: text }
        : {
            textarea: { name: nameOf('answer'), text },
            formatInput: { name: nameOf('format'), value: isPlainText ? '2' : '1' },
          }),
      isPlainText,
      isMonospaced: format === 'monospaced',
      hasDraftFiles: false,
      allowsAttachments: false,
      attachments: [],
    };
  },

  mark(_plan, answers) {
    const words = (answers['answer'] ?? '').replace(/<[^>]*>|&nbsp;/g, '').trim();
    return { state: words ? 'complete' : 'none' };
  },
};
