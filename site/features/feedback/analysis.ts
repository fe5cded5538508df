/*
 * Works out what a form's responses add up to, and prints single answers. Responses pass through
 * `tellable` before anything is counted, so anonymous ones stay out of every figure until there
 * are enough of them. The questions that are left are then counted one by one, as a chart for
 * choices and as a list of answers for the rest.
 */
import type { FeedbackAnalysis, FeedbackAnalysisItem, FeedbackAnswers, FeedbackItem } from '@contract/feedback';
import { escapeHtml } from '../../escape-html';
import { isAnswerable, isEmpty, settingsOf } from './form';
import type { FeedbackResponse } from './records';

/** Fewer anonymous responses would tell who gave them. */
const FEWEST = 3;

/** What may be shown of the responses of a group, or of all. */
export function tellable(responses: readonly FeedbackResponse[]): readonly FeedbackResponse[] {
  const anonymous = responses.filter(({ userid }) => !userid);
  // With two anonymous and four named responses only the four are told; a third anonymous one
  // brings in all seven. Callers pass the group already picked, so the limit holds for each group
  // by itself.
  return anonymous.length < FEWEST ? responses.filter(({ userid }) => userid) : responses;
}

export function analyse(
  items: readonly FeedbackItem[],
  responses: readonly FeedbackResponse[],
): Pick<FeedbackAnalysis, 'warning' | 'items'> {
  const told = tellable(responses);
  const answers = told.map((response) => response.answers);
  const warning = `Anonymous answers show from ${FEWEST} responses on, so that nobody can tell whose they are.`;
  return {
    ...(told.length < responses.length && { warning }),
    items: told.length ? questionsOf(items).map((item) => count(item, answers)) : [],
  };
}

export function questionsOf(items: readonly FeedbackItem[]): FeedbackItem[] {
  return items.filter((item) => isAnswerable(item) && item.typ !== 'captcha');
}

/** An answer as people read it, in HTML. */
export function printAnswer(item: FeedbackItem, answers: FeedbackAnswers): string {
  const answer = answers[item.id] ?? '';
  const { choices } = settingsOf(item);
  // Choices are numbered from 1, so the answer 2 reads the label at index 1.
  return choices
    ? [answer]
        .flat()
        .map((choice) => choices[Number(choice) - 1] ?? '')
        .join('<br>')
    : escapeHtml(String(answer)).replaceAll('\n', '<br>');
}

function count(item: FeedbackItem, responses: readonly FeedbackAnswers[]): FeedbackAnalysisItem {
  const { itemnumber: number, name, label, typ } = item;
  const given = responses.map((answers) => answers[item.id]).filter((answer) => !isEmpty(answer));
  const { choices: labels = [] } = settingsOf(item);
  // Several choices in one answer each count: [1, 3] and [3] with four labels give [1, 0, 2, 0].
  const chartData = labels.map((_, index) => given.flat().filter((choice) => choice === index + 1).length);
  const data = labels.length ? [] : responses.map((answers) => printAnswer(item, answers)).filter(Boolean);
  const sum = given.reduce<number>((total, answer) => total + Number(answer), 0);
  // Divides by the answers given, not by all responses, so an empty one does not pull the average
  // down.
  const average = typ === 'numeric' && given.length ? { average: sum / given.length } : {};
  return { number, name, label, typ, data, ...average, labels, chartData };
}
