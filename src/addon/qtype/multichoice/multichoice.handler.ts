/*
 * Restores a multiple-choice question from saved answers, names the chosen options and tells
 * whether one is chosen. Multiple answers are kept per option, '1' meaning ticked; a single one is
 * kept under optionsName as the value of its option.
 */
import type { MultichoiceQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';

export const multichoiceType: CoreQuestionHandler<MultichoiceQuestion> = {
  name: 'AddonQtypeMultichoice',
  type: 'qtype_multichoice',
  isEnabled: () => true,
  getComponent: () => () => import('./multichoice').then((m) => m.AddonQtypeMultichoiceComponent),
  restore: (question, answers) => ({
    ...question,
    singleChoiceModel: answers[question.optionsName] ?? question.singleChoiceModel,
    options: question.options.map((option) => ({ ...option, checked: answers[option.name] === '1' })),
  }),
  describe: ({ multi, options, optionsName }, answers) =>
    options
      .filter(({ name, value }) => (multi ? answers[name] === '1' : answers[optionsName] === value))
      .map(({ text }) => text)
      .join(', '),
  getProgress({ multi, options, optionsName }, answers) {
    // The text '0' is truthy, so an option with that value counts as answered.
    const isAnswered = multi ? options.some(({ name }) => answers[name] === '1') : Boolean(answers[optionsName]);
    return isAnswered ? 'complete' : 'todo';
  },
};
