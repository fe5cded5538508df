import { parseHtml } from '@core/services/parse-html';
import type { QuizAnswers, QuizQuestionRecord } from './question.records';

const NAMES = ['name', 'optionsName'];

/** The form names that belong to the question, wherever they stand in it. Those of its buttons are no answers. */
export function findFormNames(question: QuizQuestionRecord): ReadonlySet<string> {
  const texts = findTexts({ ...question, behaviourButtons: [] });
  return new Set(texts.flatMap(([key, text]) => (NAMES.includes(key) ? text : findInHtml(text))));
}

export function pickAnswers(answers: QuizAnswers, names: ReadonlySet<string>): QuizAnswers {
  return Object.fromEntries(Object.entries(answers).filter(([name]) => names.has(name)));
}

/** All markup of a record, such as a question: its text, its options, what is said to them. */
export function findMarkup(record: object): string {
  return findTexts(record)
    .map(([, text]) => text)
    .filter((text) => text.includes('<'))
    .join('');
}

function findTexts(record: object): [key: string, text: string][] {
  return Object.entries(record).flatMap(([key, value]): [string, string][] => {
    if (typeof value === 'string') {
      return [[key, value]];
    }
    return typeof value === 'object' && value ? findTexts(value) : [];
  });
}

/** Some types have their fields in the text. */
function findInHtml(html: string): string[] {
  if (!html.includes('name=')) {
    return [];
  }
  const body = parseHtml(html);
  return [...body.querySelectorAll('[name], [data-name]')].map(
    (element) => element.getAttribute('name') ?? element.getAttribute('data-name')!,
  );
}
