import type { Activity, Done } from './common';

/** The text of a page is "index.html" in the `contents` of its module. */
export interface PageFunctions {
  mod_page_get_pages_by_courses: { args: { courseids: number[] }; answer: { pages: Activity[] } };
  mod_page_log_view: { args: { pageid: number }; answer: Done };
}
