import { z } from 'zod';
import { activitiesIn, logActivityView } from '../activities';
import { learners } from '../file-access';
import { id } from '../functions/define';
import type { SiteFeature } from './feature';

export const pageFeature: SiteFeature = {
  functions: {
    mod_page_get_pages_by_courses: {
      params: { courseids: z.array(id) },
      answer: ({ courseids }, call) => ({ pages: activitiesIn(call, 'page', courseids).map(([activity]) => activity) }),
    },
    mod_page_log_view: {
      params: { pageid: id },
      answer: (args, call) => logActivityView(call, 'mod_page_log_view', 'page', args.pageid, args),
    },
  },
  files: { 'mod_page/content': learners },
};
