import type { FeedbackAnalysisItem, FeedbackItem, FeedbackPresentation } from '@contract/feedback';
import type { AddonModFeedbackAnalysisItem } from '../feedback.records';

/** Makes of what the site has counted what the screen draws. Shares of a whole are a pie, other numbers are bars. */
export function makeAnalysisItems(
  counted: readonly FeedbackAnalysisItem[],
  form: readonly FeedbackItem[],
  cleanTags: (html: string) => string,
): AddonModFeedbackAnalysisItem[] {
  // The site counts what has a number, in the order of the form.
  const kinds = new Map(form.map(({ itemnumber, presentation }) => [itemnumber, presentation]));
  return counted.map(({ typ, labels, ...item }) => {
    const { kind } = typ === 'multichoice' ? (JSON.parse(kinds.get(item.number) || '{}') as FeedbackPresentation) : {};
    return {
      ...item,
      labels: labels.map(cleanTags),
      template: typ === 'numeric' ? typ : typ === 'multichoice' ? 'chart' : 'list',
      chartType: kind === 'c' ? 'bar' : 'pie',
    };
  });
}
