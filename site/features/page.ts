/*
 * Wires the page module to the shared helpers for listing and view logging, and puts its content
 * files under the learners check.
 */
import { listsActivities, logsViews } from '../activities';
import { learners } from '../file-access';
import type { SiteFeature } from './feature';

export const pageFeature: SiteFeature = {
  functions: {
    mod_page_get_pages_by_courses: listsActivities('page', 'pages', () => ({})),
    mod_page_log_view: logsViews('page', 'pageid'),
  },
  files: { 'mod_page/content': learners },
};
