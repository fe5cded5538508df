export type CoreSiteHomeItem = 'news' | 'categories' | 'enrolled-course-list' | 'all-course-list' | 'course-search';

/** By the numbers that the site's configuration names. Others have nothing to show in the app. */
const ITEMS: ReadonlyMap<number, CoreSiteHomeItem> = new Map([
  [0, 'news'],
  [2, 'categories'],
  [4, 'categories'],
  [5, 'enrolled-course-list'],
  [6, 'all-course-list'],
  [7, 'course-search'],
]);

/** What the site wants on its front page, such as "0,7,4": each item once, in that order. */
export function readFrontPage(configured: string): readonly CoreSiteHomeItem[] {
  const items = configured.split(',').flatMap((number) => ITEMS.get(parseInt(number, 10)) ?? []);
  return [...new Set(items)];
}
