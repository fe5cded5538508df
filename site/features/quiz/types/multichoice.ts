/*
 * Offers options to choose from, one or several, and works out the points for the choice. With
 * multi, a chosen option is stored as '1' under option0, option1 and so on; otherwise the index of
 * the chosen one is stored under answer. Drawing and marking both read these keys, so the options
 * of a plan have to keep their order.
 */
import { type AnyQuestionPlan, type QuestionType, toNumber } from './question-type';

export interface MultichoicePlan extends AnyQuestionPlan {
  type: 'multichoice';
  prompt?: string;
  multi?: boolean;
  /** Side by side. */
  isRow?: boolean;
  options: readonly { text: string; isRight?: boolean; feedback?: string }[];
}

export const multichoice: QuestionType<MultichoicePlan> = {
  draw({ plan, slot, readOnly, isMarked, isExplained, nameOf }) {
    const { options, multi = false, prompt, isRow } = plan;
    const isChosen = (index: number) =>
      multi ? slot.answers[`option${index}`] === '1' : slot.answers['answer'] === String(index);
    return {
      prompt: prompt ?? (multi ? 'Choose one or more:' : 'Choose one:'),
      multi,
      optionsName: nameOf('answer'),
      singleChoiceModel: slot.answers['answer'] ?? '',
      display: isRow ? '(h) side by side' : '(v) one below the other',
      options: options.map(({ text, isRight = false, feedback }, index) => ({
        text,
        feedback: isExplained && isChosen(index) ? feedback : undefined,
        name: nameOf(multi ? `option${index}` : 'answer'),
        value: String(index),
        checked: isChosen(index),
        disabled: readOnly,
        isCorrect: isMarked && isChosen(index) ? toNumber(isRight) : undefined,
      })),
    };
  },

  mark({ multi, options }, answers) {
    if (!multi) {
      // A missing or empty answer becomes -1, which finds no option. Number('') would be 0 and
      // choose the first one.
      const chosen = options[Number(answers['answer'] || -1)];
      return { state: chosen ? 'complete' : 'none', part: chosen?.isRight ? 1 : 0 };
    }
    const chosen = options.filter((_, index) => answers[`option${index}`] === '1');
    const right = options.filter(({ isRight }) => isRight);
    const hits = chosen.filter(({ isRight }) => isRight).length / right.length;
    // With two right and two wrong options, choosing both right ones and one wrong gives 1 - 0.5 =
    // 0.5. Where no option is wrong, the 1 keeps 0 / 0 from making NaN.
    const misses = chosen.filter(({ isRight }) => !isRight).length / (options.length - right.length || 1);
    // More misses than hits end at 0, so a question cannot cost points.
    return { state: chosen.length ? 'complete' : 'none', part: Math.max(0, hits - misses) };
  },

  describeRight: ({ options }) =>
    options
      .filter(({ isRight }) => isRight)
      .map(({ text }) => text)
      .join('; '),
};
