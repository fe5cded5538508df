/*
 * Turns a stored quiz and one attempt into what the app shows for each question, and reads the
 * names of its form fields back. Questions are found by slot alone: questionsOf flattens the
 * pages, and the same position is then used in the slots of the attempt, so both lists must keep
 * one order. describeQuestion asks findReview what may be seen, and hands that on to the helpers
 * for mark and behaviour and to the drawing of the question type.
 */
import type { Question } from '@contract/questions';
import { CERTAINTIES, findTip, mark, maxMark, pointsOf } from './marking';
import { findReview, isMarkedIn } from './review-settings';
import type { ReviewSettings, StoredAttempt, StoredQuiz } from './records';
import { type QuestionPlan, findQuestionType } from './types';
import type { Drawing } from './types/question-type';

/**
 * Must fit what nameOf builds in describeQuestion: quiz-7-2-certainty is attempt 7, slot 2, part
 * certainty. A part with a hyphen would not match.
 */
const FORM_NAME = /^quiz-(?<attemptid>\d+)-(?<slot>\d+)-(?<part>\w+)$/;
const STATES = { none: 'Not yet answered', incomplete: 'Incomplete answer', complete: 'Answer saved' };

/** The slot and the part of its answer that a form name stands for; nothing for the names of other attempts. */
export function readFormName(attemptid: number, name: string): { slot: number; part: string } | undefined {
  // A name of another form gives null, which becomes an empty object here, so groups is undefined
  // and so is the result.
  const { groups } = FORM_NAME.exec(name) ?? {};
  return groups && Number(groups['attemptid']) === attemptid
    ? { slot: Number(groups['slot']), part: groups['part'] }
    : undefined;
}

/** Slots count from 1, over all pages. */
export function questionsOf({ pages }: StoredQuiz): { plan: QuestionPlan; page: number; slot: number }[] {
  // Pages count from 0: two questions and then one give slots 1, 2, 3 on pages 0, 0, 1.
  return pages
    .flatMap((plans, page) => plans.map((plan) => ({ plan, page })))
    .map((own, index) => ({ ...own, slot: index + 1 }));
}

/** Questions that only tell something have none. */
export function numberOf(quiz: StoredQuiz, slot: number): number | undefined {
  // The slice includes the question itself as its last entry. With a description, a multichoice, a
  // description and an essay, slot 4 gets number 2. A slot below 1 would leave nothing to read.
  const before = questionsOf(quiz).slice(0, slot);
  return before.at(-1)!.plan.type === 'description'
    ? undefined
    : before.filter(({ plan }) => plan.type !== 'description').length;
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
  // Until the question is marked, the status tells only how far the answer has come, not whether
  // it is right.
  if (!isMarkedIn(attempt, slot)) {
    return {
      status: STATES[state],
      stateClass: `core-question-${state === 'complete' ? 'answersaved' : 'notyetanswered'}`,
    };
  }
  if (state === 'none') {
    return { status: 'Not answered', stateClass: 'core-question-notanswered' };
  }
  // Stands before any look at part, so that a hidden result does not show through the status.
  if (!findReview(quiz, attempt, slot).correctness) {
    return { status: 'Answered', stateClass: 'core-question-answersaved' };
  }
  // Has to come before the last return, where undefined would count as false and read as
  // incorrect.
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
  const review = findReview(quiz, attempt, slot);
  // An empty tip still counts below, as only undefined means that there is none.
  const tip = attempt.state === 'inprogress' ? findTip(plan, slot) : undefined;
  const drawing: Drawing<QuestionPlan> = {
    plan,
    slot,
    readOnly: isMarkedIn(attempt, slot) || attempt.state !== 'inprogress',
    isMarked: review.correctness,
    isExplained: review.feedback,
    nameOf: (part) => `quiz-${attempt.id}-${number}-${part}`,
  };
  // Later spreads win: a tip replaces the feedback and the buttons, and what the question type
  // draws can replace any field before it.
  return {
    slot: number,
    type: plan.type,
    page,
    number: numberOf(quiz, number),
    text: plan.text,
    readOnly: drawing.readOnly,
    preferredBehaviour: plan.type === 'description' ? 'informationitem' : quiz.settings.preferredbehaviour,
    status: statusOf(quiz, attempt, number).status,
    readableMark: describeMark(drawing, review.marks, quiz.settings.preferredbehaviour),
    seqCheck: { name: drawing.nameOf('sequence'), value: String(slot.sequence) },
    ...drawBehaviour(drawing, quiz.settings.preferredbehaviour),
    feedbackHtml: [review.feedback && plan.explanation, review.rightanswer && describeRightAnswer(plan)]
      .filter(Boolean)
      .join(''),
    ...(tip !== undefined && {
      feedbackHtml: tip,
      behaviourButtons: [{ name: drawing.nameOf('again'), value: 'Try again', disabled: false }],
    }),
    ...findQuestionType(plan).draw?.(drawing),
  } as Question;
}

function describeRightAnswer(plan: QuestionPlan): string {
  const answer = findQuestionType(plan).describeRight?.(plan);
  return answer ? `<p>Right answer: ${answer}</p>` : '';
}

function describeMark(
  { plan, slot }: Drawing<QuestionPlan>,
  marks: ReviewSettings['marks'],
  behaviour: string,
): string {
  const max = maxMark(plan).toFixed(2);
  // Points stay undefined below level 2 or while a teacher has yet to read the answer; both end as
  // "Marked out of". Half right on a question of 2 gives "Mark 1.00 out of 2.00".
  const points = marks === 2 ? pointsOf(plan, slot, behaviour) : undefined;
  if (!maxMark(plan) || !marks) {
    return '';
  }
  return points === undefined ? `Marked out of ${max}` : `Mark ${points.toFixed(2)} out of ${max}`;
}

function drawBehaviour(
  { plan, slot, readOnly, nameOf }: Drawing<QuestionPlan>,
  behaviour: string,
): Partial<Question> & { hint?: string } {
  if (plan.type === 'description') {
    return { behaviourButtons: [], behaviourSeenInput: { name: nameOf('seen'), value: '1' } };
  }
  // An essay passes both branches below, so it gets neither a Check button nor a choice of
  // certainty.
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
  return { behaviourButtons: [], hint: behaviour === 'hint' ? plan.hint : undefined };
}
