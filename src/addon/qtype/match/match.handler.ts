/*
 * Handles matching questions, in which each row keeps its answer under its own name.
 */
import type { MatchQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { escapeHtml } from '@core/services/escape-html';

export const matchType: CoreQuestionHandler<MatchQuestion> = {
  name: 'AddonQtypeMatch',
  type: 'qtype_match',
  isEnabled: () => true,
  getComponent: () => () => import('./match').then((m) => m.AddonQtypeMatchComponent),
  // A row without a kept answer is cleared, whatever was selected before.
  restore: (question, answers) => ({
    ...question,
    rows: question.rows.map((row) => ({ ...row, selected: answers[row.name] ?? '' })),
  }),
  describe: ({ rows }, answers) =>
    rows
      .map(({ text, name, options }) => {
        // An empty value is no choice, so nothing follows the dash.
        const chosen = options.find(({ value }) => value && value === answers[name]);
        return `${text} – ${escapeHtml(chosen?.label ?? '')}`;
      })
      .join('<br>'),
  getProgress({ rows }, answers) {
    const chosen = rows.filter(({ name }) => answers[name]).length;
    return chosen === rows.length ? 'complete' : chosen ? 'incomplete' : 'todo';
  },
};
