/*
 * Holds the rules of a form that need nothing but its items and the answers: how it falls into
 * pages, which questions are asked, and which answers are possible or good enough. The two kinds
 * of bad answer are kept apart. `checkAnswers` throws for what the form could not have sent, while
 * `isWrong` only tells that an answer should be corrected.
 */
import type { FeedbackAnswers, FeedbackItem, FeedbackPresentation } from '@contract/feedback';
import { refuse } from '../../failure';

type Answer = FeedbackAnswers[number];

export function isAnswerable({ typ }: Pick<FeedbackItem, 'typ'>): boolean {
  return typ !== 'label' && typ !== 'pagebreak';
}

export function settingsOf({ typ, presentation }: FeedbackItem): FeedbackPresentation {
  // The presentation of a label is not read as settings, so it never reaches the JSON parser.
  return typ === 'label' || !presentation ? {} : (JSON.parse(presentation) as FeedbackPresentation);
}

export function pagesOf(items: readonly FeedbackItem[]): FeedbackItem[][] {
  const pages: FeedbackItem[][] = [[]];
  for (const item of items) {
    if (item.typ === 'pagebreak') {
      // A break opens a page even if nothing follows it, so two breaks make three pages and page
      // numbers stay in step with the breaks.
      pages.push([]);
    } else {
      pages.at(-1)!.push(item);
    }
  }
  return pages;
}

/** Without those that depend on an answer which was not given, or not asked for. */
export function askedItems(items: readonly FeedbackItem[], answers: FeedbackAnswers): FeedbackItem[] {
  const asked = new Map<number, FeedbackItem>();
  for (const item of items) {
    const { dependitem, dependvalue = '' } = item;
    const given = [answers[dependitem] ?? []].flat().map(String);
    // An item must stand after the one it depends on, since `asked` fills in the order of the
    // form. If that one is not asked itself, this one falls away too, even where an old answer
    // would match. Answers are compared as text: [1, 3] meets the value "3".
    if (!dependitem || (asked.has(dependitem) && given.includes(dependvalue))) {
      asked.set(item.id, item);
    }
  }
  return [...asked.values()];
}

export function isEmpty(answer?: Answer): boolean {
  return answer === undefined || String(answer).trim() === '';
}

/** Whether the item keeps whoever answers on its page. */
export function isWrong(item: FeedbackItem, answer?: Answer): boolean {
  const { rangefrom = -Infinity, rangeto = Infinity } = settingsOf(item);
  // Has to come before the range, because an empty text would count as the number 0.
  if (isEmpty(answer)) {
    return item.required;
  }
  // Put as a negation so that text is wrong as well: "abc" becomes NaN, which fails both
  // comparisons.
  return item.typ === 'numeric' && !(Number(answer) >= rangefrom && Number(answer) <= rangeto);
}

/** The answers to the items; refuses what no form can send. */
export function checkAnswers(items: readonly FeedbackItem[], answers: FeedbackAnswers): FeedbackAnswers {
  // Labels and page breaks are not in here, so an answer to one of them is refused like one to an
  // unknown item.
  const known = new Map(items.filter(isAnswerable).map((item) => [item.id, item]));
  for (const [id, answer] of Object.entries(answers)) {
    const item = known.get(Number(id));
    if (!item || !isPossible(item, answer)) {
      refuse('invalidvalue', 'The form has changed meanwhile. Please look at your answers again.');
    }
  }
  return answers;
}

/** Nobody looks at the answer to the security question on the way back. */
export function withoutCaptcha(items: readonly FeedbackItem[], answers: FeedbackAnswers): FeedbackAnswers {
  // The ids become text because the keys of the answers are text.
  const captchas = items.filter(({ typ }) => typ === 'captcha').map(({ id }) => String(id));
  return Object.fromEntries(Object.entries(answers).filter(([id]) => !captchas.includes(id)));
}

function isPossible(item: FeedbackItem, answer: Answer): boolean {
  const { kind, choices = [], maxlength = Infinity } = settingsOf(item);
  if (item.typ === 'multichoice') {
    const isChoice = (one: unknown) => Number.isInteger(one) && Number(one) >= 1 && Number(one) <= choices.length;
    // Kind "c" takes a list, which may be empty; the others take one number from 1 on, or an empty
    // text for no choice.
    return kind === 'c' ? Array.isArray(answer) && answer.every(isChoice) : answer === '' || isChoice(answer);
  }
  return !Array.isArray(answer) && String(answer).length <= maxlength;
}
