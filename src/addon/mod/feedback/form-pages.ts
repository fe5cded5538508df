import type { FeedbackAnswers, FeedbackItem, FeedbackPresentation } from '@contract/feedback';
import { escapeHtml } from '@core/services/escape-html';

/** How the control of the item is to be. */
export function readSettings({ typ, presentation }: FeedbackItem): FeedbackPresentation {
  return typ === 'label' || !presentation ? {} : (JSON.parse(presentation) as FeedbackPresentation);
}

/** The answers as people read them, in HTML. */
export function describeAnswers(items: readonly FeedbackItem[], answers: FeedbackAnswers): string {
  const answered = items.flatMap((item) => {
    const { choices = [] } = readSettings(item);
    const answer = answers[item.id] ?? '';
    const taken = choices.filter((_, index) =>
      [answer]
        .flat()
        .map(Number)
        .includes(index + 1),
    );
    const words = choices.length ? taken.join(', ') : escapeHtml(String(answer)).replaceAll('\n', '<br>');
    return item.typ === 'captcha' || !words ? [] : `<p><b>${item.name}</b><br>${words}</p>`;
  });
  return answered.join('');
}

/** The pages of the form, without the breaks between them. */
export function splitPages<Item extends Pick<FeedbackItem, 'typ'>>(items: readonly Item[]): Item[][] {
  const pages: Item[][] = [[]];
  for (const item of items) {
    if (item.typ === 'pagebreak') {
      pages.push([]);
    } else {
      pages.at(-1)!.push(item);
    }
  }
  return pages;
}

/** The ids of the items that are asked after these answers. What depends on an item that is not asked is not, either. */
export function findAsked(items: readonly FeedbackItem[], answers: FeedbackAnswers): ReadonlySet<number> {
  const asked = new Set<number>();
  for (const { id, dependitem, dependvalue = '' } of items) {
    const given = [answers[dependitem] ?? []].flat().map(String);
    if (!dependitem || (asked.has(dependitem) && given.includes(dependvalue))) {
      asked.add(id);
    }
  }
  return asked;
}

/** The next page in that direction on which anything is asked; nothing at the end of the form. */
export function findPage(
  items: readonly FeedbackItem[],
  answers: FeedbackAnswers,
  from: number,
  step: 1 | -1,
): number | undefined {
  const pages = splitPages(items);
  const asked = findAsked(items, answers);
  for (let page = from + step; page >= 0 && page < pages.length; page += step) {
    if (pages[page].some(({ id }) => asked.has(id))) {
      return page;
    }
  }
  return undefined;
}

/** The page, or where nothing is asked there any more, since the form has changed, the next one; after the last one, that. */
export function findAskedPage(items: readonly FeedbackItem[], answers: FeedbackAnswers, page: number): number {
  const last = findPage(items, answers, splitPages(items).length, -1);
  return findPage(items, answers, page - 1, 1) ?? last ?? page;
}

/** What was kept on the device for later. The answer to a captcha is over by then. */
export function leaveOutCaptchas(items: readonly FeedbackItem[], answers: FeedbackAnswers): FeedbackAnswers {
  const captchas = new Set(items.flatMap(({ id, typ }) => (typ === 'captcha' ? id : [])));
  return Object.fromEntries(Object.entries(answers).filter(([id]) => !captchas.has(Number(id))));
}
