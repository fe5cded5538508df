/*
 * Writes the conversations below two activities as if they had taken place in the last few days.
 * Threads name their activity; seedComments looks up its module, so the modules have to exist
 * before it runs, and turns hours into times.
 */
import type { UnixSeconds } from '@contract/common';
import type { Comment } from '../records/comments';
import type { Module } from '../records/courses';
import { CHLOE, LENA, MARTA, SAMIR } from './course-plans';

const HOUR = 60 * 60;

interface Thread extends Pick<Comment, 'component' | 'area' | 'itemid' | 'learnerid'> {
  /** Name of the activity. */
  activity: string;
  /**
   * Oldest first, so the hours go down from one entry to the next.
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

export function seedComments(modules: readonly Module[], now: UnixSeconds): Comment[] {
  // Numbers are given after the threads have been joined, so ids run on across them: the finds
  // have 1 to 4, the food web 5 and 6.
  return THREADS.flatMap(({ activity, said, ...item }) => {
    // Takes the first module of that name in any course. If there is none, this throws, and no
    // comments are made.
    const moduleid = modules.find(({ name }) => name === activity)!.id;
    return said.map(([userid, hoursAgo, text]) => ({
      ...item,
      moduleid,
      userid,
      text,
      timecreated: now - hoursAgo * HOUR,
    }));
  }).map((comment, index) => ({ id: index + 1, ...comment }));
}
