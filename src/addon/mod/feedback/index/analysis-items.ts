import type { FeedbackAnalysisItem, FeedbackItem } from '@contract/feedback';
import type { AddonModFeedbackAnalysisItem } from '../feedback.records';
import { readSettings } from '../form-pages';

/** Makes of what the site has counted what the screen draws. Shares of a whole are a pie, other numbers are bars. */
export function makeAnalysisItems(
  counted: readonly FeedbackAnalysisItem[],
  form: readonly FeedbackItem[],
  cleanTags: (html: string) => string,
): AddonModFeedbackAnalysisItem[] {
  // Both are in the order of the form.
  const kinds = form.filter(({ typ }) => typ === 'multichoice').map((item) => readSettings(item).kind);
  return counted.map(({ typ, labels, ...item }) => ({
    ...item,
    labels: labels.map(cleanTags),
    template: typ === 'numeric' ? typ : typ === 'multichoice' ? 'chart' : 'list',
    chartType: typ === 'multichoice' && kinds.shift() === 'c' ? 'bar' : 'pie',
  }));
}
