/*
 * Answers requests for the comments on one item of an activity, and seeds two threads to read. A
 * request must first get past the opening of the module; then the stored comments are narrowed to
 * the item, checked against the learner they concern, cut to a page and given their authors. The
 * author's name is decided last, for each comment, because it depends on the reader and on whether
 * the assignment is graded without names.
 */
import type { SiteComment } from '@contract/comments';
import type { UnixSeconds } from '@contract/common';
import { z } from 'zod';
import { type Visitor, openModule, roleIn } from '../course-access';
import { refuse } from '../failure';
import { id, text } from '../functions/define';
import type { Module } from '../records/courses';
import { CHLOE, LENA, MARTA, SAMIR } from '../seed/course-plans';
import { blindIdOf, isBlind } from './assign/participants';
import { readAssignment } from './assign/rights';
import type { KeepingFeature } from './feature';

interface Comment {
  id: number;
  moduleid: number;
  component: string;
  area: string;
  itemid: number;
  /** Whose work the item is, when only that learner and the teachers may read what is said about it. */
  learnerid?: number;
  /** The author. */
  userid: number;
  /**
   * HTML, handed on as content without any change.
   */
  text: string;
  timecreated: UnixSeconds;
}

const PER_PAGE = 100;
const HOUR = 60 * 60;

interface Thread extends Pick<Comment, 'component' | 'area' | 'itemid' | 'learnerid'> {
  /** Name of the activity. */
  activity: string;
  /**
   * Hours are counted back from the moment of seeding, so 74 means a little over three days ago.
   */
  said: readonly [userid: number, hoursAgo: number, text: string][];
}

const THREADS: readonly Thread[] = [
  {
    activity: 'Our finds',
    component: 'mod_data',
    area: 'database_entry',
    itemid: 1,
    said: [
      [LENA, 74, '<p>It sat under the footbridge, right where the water lilies begin.</p>'],
      [SAMIR, 71, '<p>Is it a <em>smooth</em> newt? Mine had spots on its belly.</p>'],
      [MARTA, 50, '<p>Well seen, Samir. Spots on the belly and a smooth skin: a smooth newt it is.</p>'],
      [CHLOE, 3, '<p>I counted four of them this morning!</p>'],
    ],
  },
  {
    activity: 'Draw a food web',
    component: 'assignsubmission_comments',
    area: 'submission_comments',
    itemid: 1,
    learnerid: LENA,
    said: [
      [MARTA, 30, '<p>Lovely drawing. Who eats the heron’s leftovers?</p>'],
      [LENA, 28, '<p>The water snails! I will add an arrow.</p>'],
    ],
  },
];

export const commentsFeature: KeepingFeature<{ comments: Comment[] }> = {
  functions: {
    core_comment_get_comments: {
      params: { contextlevel: z.literal('module'), instanceid: id, component: text, itemid: id, area: text, page: id },
      answer({ instanceid, component, itemid, area, page }, call) {
        // This comes before any comment is looked up, so a reader who may not open the module
        // learns nothing about its threads.
        const module = openModule(call, instanceid);
        const { comments } = call.site.records;
        // All four values have to match, because item ids repeat: both seeded threads are on item
        // 1.
        const said = comments.filter(
          (other) =>
            other.moduleid === instanceid &&
            other.component === component &&
            other.itemid === itemid &&
            other.area === area,
        );
        const isTeacher = roleIn(call, module.courseid) === 'teacher';
        // A comment without learnerid takes the reader's own id here and so never blocks anyone. A
        // single comment on the work of another learner refuses the whole thread, while an empty
        // thread refuses nobody.
        if (!isTeacher && said.some(({ learnerid = call.account.id }) => learnerid !== call.account.id)) {
          refuse('nopermission', 'You may not read the comments on the work of others.');
        }
        // Pages count from 0: page 0 holds comments 0 to 99, page 1 those from 100 on. Past the
        // end the list is empty, but total still counts the whole thread.
        return {
          comments: said.slice(page * PER_PAGE, (page + 1) * PER_PAGE).map(({ userid, text: content, timecreated }) => {
            // Stored times are in seconds and Date expects milliseconds.
            const time = new Date(timecreated * 1000).toLocaleString('en-GB', {
              dateStyle: 'long',
              timeStyle: 'short',
            });
            return { ...describeAuthor(call, module, userid), content, time, timecreated };
          }),
          total: said.length,
        };
      },
    },
  },

  seed({ records, now }) {
    const comments = THREADS.flatMap(({ activity, said, ...item }) => {
      // The name must match a module exactly, or seeding stops with an error here.
      const moduleid = records.modules.find(({ name }) => name === activity)!.id;
      return said.map(([userid, hoursAgo, text]) => {
        return { ...item, moduleid, userid, text, timecreated: now - hoursAgo * HOUR };
      });
    });
    // Numbered across all threads: the database entry gets 1 to 4, the food web 5 and 6.
    return { comments: comments.map((comment, index) => ({ id: index + 1, ...comment })) };
  },
};

/** Whoever grades without names finds none here, and no id that leads to one. */
function describeAuthor(visitor: Visitor, module: Module, userid: number): Pick<SiteComment, 'userid' | 'fullname'> {
  const { site, account } = visitor;
  // The role of the author counts here, not that of the reader, so teachers keep their names in
  // graded work.
  const isLearner = roleIn({ site, account: site.account(userid)! }, module.courseid) === 'student';
  // Readers still see their own name, even where grading is blind.
  if (module.modname === 'assign' && isLearner && userid !== account.id) {
    const assignment = readAssignment(visitor, module);
    if (isBlind(assignment)) {
      return { userid: 0, fullname: `Participant ${blindIdOf(assignment, userid)}` };
    }
  }
  return { userid, fullname: site.personOf(site.account(userid)!).fullname };
}
