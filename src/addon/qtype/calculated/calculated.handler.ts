/*
 * Describes the calculated question type: its lazily loaded component, how kept answers return
 * into the question, and how far it is answered.
 */
import type { CalculatedQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';

export const calculatedType: CoreQuestionHandler<CalculatedQuestion> = {
  name: 'AddonQtypeCalculated',
  type: 'qtype_calculated',
  isEnabled: () => true,
  getComponent: () => () => import('./calculated').then((m) => m.AddonQtypeCalculatedComponent),
  // Works on copies. A missing number or selection becomes '', while a missing or empty unit falls
  // back to the one in the question.
  restore: (question, answers) => ({
    ...question,
    input: { ...question.input, value: answers[question.input.name] ?? '' },
    unit: (question.optionsName && answers[question.optionsName]) || question.unit,
    select: question.select && { ...question.select, selected: answers[question.select.name] ?? '' },
  }),
  getProgress(question, answers) {
    const number = answers[question.input.name]?.trim() ?? '';
    const unitName = question.select?.name ?? (question.options?.length ? question.optionsName : undefined);
    const unit = unitName && answers[unitName];
    // At least one digit is needed: "1,234.5e3" counts as a number, "12 m" does not. Where the
    // question has a unit field, "12" without a unit stays incomplete.
    const isWhole = /^[-+]?[\d.,\s]*\d[\d.,\s]*(?:e[-+]?\d+)?$/i.test(number) && (!unitName || Boolean(unit));
    return isWhole ? 'complete' : number || unit ? 'incomplete' : 'todo';
  },
};
