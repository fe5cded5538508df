import type { ZeroOne } from '@contract/common';
import type { Question } from '@contract/questions';
import { CERTAINTIES, mark, maxMark, pointsOf } from './marking';
import type {
  CalculatedPlan,
  EssayPlan,
  MatchPlan,
  MultichoicePlan,
  QuestionPlan,
  ShortAnswerPlan,
  StoredAttempt,
  StoredQuiz,
  StoredSlot,
} from './records';

/** One question of an attempt, as it is drawn. */
interface Drawing<Plan = QuestionPlan> {
  readonly plan: Plan;
  readonly slot: StoredSlot;
  readonly readOnly: boolean;
  /** Right and wrong may be seen. */
  readonly isMarked: boolean;
  /** The form name of a part of the answer. */
  nameOf(part: string): string;
}

const FORM_NAME = /^quiz-(?<attemptid>\d+)-(?<slot>\d+)-(?<part>\w+)$/;
const DRAWINGS: { readonly [Type in QuestionPlan['type']]?: (drawing: never) => object } = {
  multichoice: drawChoice,
  shortanswer: drawShortAnswer,
  calculated: drawNumber,
  match: drawPairs,
  essay: drawEssay,
};
const STATES = { none: 'Not yet answered', incomplete: 'Incomplete answer', complete: 'Answer saved' };

/** The slot and the part of its answer that a form name stands for; nothing for the names of other attempts. */
export function readFormName(attemptid: number, name: string): { slot: number; part: string } | undefined {
  const { groups } = FORM_NAME.exec(name) ?? {};
  return groups && Number(groups['attemptid']) === attemptid
    ? { slot: Number(groups['slot']), part: groups['part'] }
    : undefined;
}

/** Slots count from 1, over all pages. */
export function questionsOf({ pages }: StoredQuiz): { plan: QuestionPlan; page: number; slot: number }[] {
  return pages
    .flatMap((plans, page) => plans.map((plan) => ({ plan, page })))
    .map((own, index) => ({ ...own, slot: index + 1 }));
}

/** Questions that only tell something have none. */
export function numberOf(quiz: StoredQuiz, slot: number): number | undefined {
  const before = questionsOf(quiz).slice(0, slot);
  return before.at(-1)!.plan.type === 'description'
    ? undefined
    : before.filter(({ plan }) => plan.type !== 'description').length;
}

export function isMarkedIn(attempt: StoredAttempt, slot: StoredSlot): boolean {
  return attempt.state === 'finished' || slot.isChecked;
}

export function statusOf(
  quiz: StoredQuiz,
  attempt: StoredAttempt,
  slotNumber: number,
): { status: string; stateClass: string } {
  const { plan } = questionsOf(quiz)[slotNumber - 1];
  const slot = attempt.slots[slotNumber - 1];
  const { state, part } = mark(plan, slot);
  if (plan.type === 'description') {
    return { status: '', stateClass: 'core-question-information' };
  }
  if (!isMarkedIn(attempt, slot)) {
    return {
      status: STATES[state],
      stateClass: `core-question-${state === 'complete' ? 'answersaved' : 'notyetanswered'}`,
    };
  }
  if (state === 'none') {
    return { status: 'Not answered', stateClass: 'core-question-notanswered' };
  }
  if (part === undefined) {
    return { status: 'Your teacher will read it', stateClass: 'core-question-requiresgrading' };
  }
  return part === 1
    ? { status: 'Correct', stateClass: 'core-question-correct' }
    : part
      ? { status: 'Partially correct', stateClass: 'core-question-partiallycorrect' }
      : { status: 'Incorrect', stateClass: 'core-question-incorrect' };
}

/** The question as the app gets it. */
export function describeQuestion(quiz: StoredQuiz, attempt: StoredAttempt, number: number): Question {
  const { plan, page } = questionsOf(quiz)[number - 1];
  const slot = attempt.slots[number - 1];
  const isMarked = isMarkedIn(attempt, slot);
  const readOnly = isMarked || attempt.state !== 'inprogress';
  const drawing: Drawing = {
    plan,
    slot,
    readOnly,
    isMarked,
    nameOf: (part) => `quiz-${attempt.id}-${number}-${part}`,
  };
  const { state } = mark(plan, slot);
  return {
    slot: number,
    type: plan.type,
    page,
    number: numberOf(quiz, number),
    text: plan.text,
    readOnly,
    preferredBehaviour: plan.type === 'description' ? 'informationitem' : quiz.settings.preferredbehaviour,
    status: statusOf(quiz, attempt, number).status,
    readableMark: describeMark(drawing, quiz.settings.preferredbehaviour),
    seqCheck: { name: drawing.nameOf('sequence'), value: String(slot.sequence) },
    validationError:
      plan.type === 'calculated' && state === 'incomplete'
        ? 'Please enter a number, and its unit if one is asked for.'
        : undefined,
    ...drawBehaviour(drawing, quiz.settings.preferredbehaviour),
    feedbackHtml: isMarked ? plan.explanation : undefined,
    ...DRAWINGS[plan.type]?.(drawing as never),
  } as Question;
}

function describeMark({ plan, slot, isMarked }: Drawing, behaviour: string): string {
  const max = maxMark(plan).toFixed(2);
  const points = isMarked ? pointsOf(plan, slot, behaviour) : undefined;
  if (!maxMark(plan)) {
    return '';
  }
  return points === undefined ? `Marked out of ${max}` : `Mark ${points.toFixed(2)} out of ${max}`;
}

function drawBehaviour({ plan, slot, readOnly, nameOf }: Drawing, behaviour: string): Partial<Question> {
  if (plan.type === 'description') {
    return { behaviourButtons: [], behaviourSeenInput: { name: nameOf('seen'), value: '1' } };
  }
  const isAnswered = plan.type !== 'essay';
  if (isAnswered && behaviour === 'immediatefeedback') {
    return { behaviourButtons: readOnly ? [] : [{ name: nameOf('check'), value: 'Check', disabled: false }] };
  }
  if (isAnswered && behaviour === 'deferredcbm') {
    return {
      behaviourButtons: [],
      behaviourCertaintyOptions: Object.entries(CERTAINTIES).map(([value, { text }]) => ({
        id: nameOf(`certainty${value}`),
        name: nameOf('certainty'),
        value,
        text,
        disabled: readOnly,
      })),
      behaviourCertaintySelected: slot.answers['certainty'] ?? '',
    };
  }
  return { behaviourButtons: [] };
}

function drawChoice({ plan, slot, readOnly, isMarked, nameOf }: Drawing<MultichoicePlan>): object {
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
      feedback: isMarked && isChosen(index) ? feedback : undefined,
      name: nameOf(multi ? `option${index}` : 'answer'),
      value: String(index),
      checked: isChosen(index),
      disabled: readOnly,
      isCorrect: isMarked && isChosen(index) ? toNumber(isRight) : undefined,
    })),
  };
}

function drawShortAnswer({
  plan,
  slot,
  readOnly,
  isMarked,
  nameOf,
}: Drawing<CalculatedPlan | ShortAnswerPlan>): object {
  const correctClass = `core-question-answer-${mark(plan, slot).part === 1 ? 'correct' : 'incorrect'}`;
  const value = slot.answers['answer'] ?? '';
  return { input: { name: nameOf('answer'), value, readOnly, correctClass: isMarked && value ? correctClass : '' } };
}

function drawNumber(drawing: Drawing<CalculatedPlan>): object {
  const { plan, slot, readOnly, nameOf } = drawing;
  const names = (plan.units ?? []).toSorted();
  const unit = slot.answers['unit'] ?? '';
  const name = nameOf('unit');
  if (!names.length) {
    return drawShortAnswer(drawing);
  }
  const units =
    plan.unitsAs === 'select'
      ? {
          select: {
            id: name,
            name,
            selected: unit,
            disabled: readOnly,
            accessibilityLabel: 'Unit',
            options: [{ value: '', label: 'Unit' }, ...names.map((value) => ({ value, label: value }))],
          },
          selectFirst: false,
        }
      : {
          options: names.map((value) => ({ text: value, value, disabled: readOnly })),
          optionsName: name,
          unit,
          optionsFirst: false,
        };
  return { ...drawShortAnswer(drawing), ...units };
}

function drawPairs({ plan, slot, isMarked, nameOf }: Drawing<MatchPlan>): object {
  const answers = [...new Set(plan.pairs.map(([, right]) => right))].toSorted();
  const options = [{ value: '', label: 'Choose…' }, ...answers.map((value) => ({ value, label: value }))];
  return {
    rows: plan.pairs.map(([text, right], index) => {
      const selected = slot.answers[`row${index}`] ?? '';
      return {
        id: nameOf(`row${index}`),
        text,
        name: nameOf(`row${index}`),
        options,
        selected,
        accessibilityLabel: `Answer ${index + 1}`,
        isCorrect: isMarked && selected ? toNumber(selected === right) : undefined,
      };
    }),
  };
}

function drawEssay({ plan: { format }, slot, readOnly, nameOf }: Drawing<EssayPlan>): object {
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
}

function toNumber(value: boolean): ZeroOne {
  return value ? 1 : 0;
}
