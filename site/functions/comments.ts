/*
 * Reads the comments on one item of an activity, a page at a time. The activity is opened first,
 * which also gives the course in which the caller's role is looked up.
 */
import { z } from 'zod';
import { openModule, roleIn } from '../course-access';
import { refuse } from '../failure';
import { type SiteHandlers, id, text } from './define';

const PER_PAGE = 100;

export const commentFunctions = {
  core_comment_get_comments: {
    params: { contextlevel: z.literal('module'), instanceid: id, component: text, itemid: id, area: text, page: id },
    answer({ instanceid, component, itemid, area, page }, call) {
      const { courseid } = openModule(call, instanceid);
      const { accounts, comments } = call.site.records;
      const said = comments.filter(
        (other) =>
          other.moduleid === instanceid &&
          other.component === component &&
          other.itemid === itemid &&
          other.area === area,
      );
      const isTeacher = roleIn(call, courseid) === 'teacher';
      // A comment without learnerid takes the caller's own id and so blocks nobody. One comment
      // tied to another learner refuses the whole request instead of being left out.
      if (!isTeacher && said.some(({ learnerid = call.account.id }) => learnerid !== call.account.id)) {
        refuse('nopermission', 'You may not read the comments on the work of others.');
      }
      return {
        comments: said.slice(page * PER_PAGE, (page + 1) * PER_PAGE).map(({ userid, text: content, timecreated }) => {
          const { firstname, lastname } = accounts.find((account) => account.id === userid)!;
          const time = new Date(timecreated * 1000).toLocaleString('en-GB', { dateStyle: 'long', timeStyle: 'short' });
          return { userid, fullname: `${firstname} ${lastname}`, content, time, timecreated };
        }),
        total: said.length,
      };
    },
  },
} satisfies SiteHandlers;
