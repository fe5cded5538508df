/*
 * Plans the courses outside the timetable: one for each club in a short table, then two that are
 * written out because they differ in more than a name. They have the same shape as the other
 * course plans, and the School class turns them into records, numbering them in this order after
 * the regular courses. Between them the clubs show the ways into a course: free, with a password,
 * with limited places, for named learners, for a price, or none at all.
 */
import { CHLOE, DANIEL, INES, MARTA, SAMIR } from './course-plans';
import type { CoursePlan, WayPlan } from './plan';
import type { Motif } from './pictures';

/**
 * Clubs share this object and vary it by spreading it into a new one, as in { ...OPEN, places: 2
 * }. Changing it in place would change every club that uses it. Password, places, price and the
 * list of permitted learners are left out here, and School fills in their defaults.
 */
const OPEN: WayPlan = { type: 'self', name: 'Join the club' };
const GUESTS: WayPlan = { type: 'guest', name: 'Have a look around' };

/** Most of them are clubs, more than fit on one page of a search. */
const CLUBS: readonly [name: string, about: string, ways: WayPlan[], learners?: number[]][] = [
  ['Chess club', 'Openings, endings, and the long silence between them.', [OPEN, GUESTS]],
  ['Baking club', 'One recipe a week. What comes out of the oven is shared.', [{ ...OPEN, password: 'cinnamon' }]],
  ['Choir club', 'Four voices, no auditions. Wednesdays in the hall.', [OPEN]],
  [
    'Pottery club',
    'Two wheels, so two places. Wear something old.',
    [
      { ...OPEN, places: 2 },
      { ...GUESTS, password: 'clay' },
    ],
    [SAMIR, CHLOE],
  ],
  [
    'Climbing club',
    'From the first knot to the top of the hall.',
    [{ type: 'paypal', name: 'PayPal', price: '£12.00' }],
  ],
  ['Orchestra club', 'For those who already play with us.', [{ ...OPEN, only: [SAMIR, CHLOE] }]],
  ['Photography club', 'Any camera will do. We look first, then press.', [OPEN]],
  ['Robotics club', 'It moves. Sometimes it even moves where we want it to.', [OPEN]],
  ['Theatre club', 'This year: a comedy with eleven doors.', [OPEN]],
  ['Debate club', 'You find out on the day which side you are on.', [OPEN]],
  ['Garden club', 'Beans, bees and a compost heap with a name.', [OPEN]],
  ['Film club', 'An old film every second Friday, and a talk afterwards.', [OPEN]],
  ['Running club', 'Three kilometres round the hill, at the pace of the slowest.', [OPEN]],
  ['Astronomy club', 'Clear nights only. Bring a blanket.', [OPEN]],
  ['Comics club', 'From the first sketch to a stapled issue.', [OPEN]],
  ['Cooking club', 'Dinner for ten from what the garden gives.', [OPEN]],
  ['Sewing club', 'Mend it, change it, or make it new.', [OPEN]],
  ['Spanish club', 'We talk, we sing, and mistakes are welcome.', [OPEN]],
  ['Bicycle club', 'Learn to repair your own, then help with the others.', [OPEN]],
  ['Board games club', 'Forty games, and new ones that we make ourselves.', [OPEN]],
  ['Newspaper club', 'Four pages a month. Everybody writes, everybody checks.', [OPEN]],
  ['Juggling club', 'Three balls by Christmas. Promised.', [OPEN]],
  ['First aid club', 'What to do until help comes.', []],
  ['Origami club', 'One sheet, no scissors.', [OPEN]],
];

/**
 * The clubs go round this list by their index, so the sixth club gets the books again. Adding or
 * moving a club changes the covers of those after it.
 */
const COVERS: readonly [Motif, sky: string][] = [
  ['books', '#dbe7f3'],
  ['paint', '#f3e6d8'],
  ['flask', '#2f6f62'],
  ['castle', '#e4efdf'],
  ['triangles', '#c8553d'],
];

/**
 * Used by all clubs and by the canoes, so its lesson exists once in each of these courses under
 * the same name. A search by that name finds the first one, in the chess club.
 */
const PLACE_AND_TIME = {
  name: 'When and where',
  lessons: [
    {
      type: 'page',
      name: 'Before you come',
      text: '<p>We meet at half past three at the main stairs. You need nothing but yourself, and you are free to leave again.</p>',
    },
  ],
};

/**
 * Numbers in from and to are weeks from the start of the site: the clubs began 8 weeks ago and end
 * in 26. The party has no end, and its start is now. Categories are matched by their exact name.
 */
export const AFTER_SCHOOL: readonly CoursePlan[] = [
  ...CLUBS.map(
    ([fullname, about, ways, learners = []], index): CoursePlan => ({
      fullname,
      summary: `<p>${about}</p>`,
      category: 'After school',
      cover: COVERS[index % COVERS.length],
      from: -8,
      to: 26,
      teacher: INES,
      learners,
      ways,
      topics: [PLACE_AND_TIME],
    }),
  ),
  {
    fullname: 'Canoes on the river',
    summary: '<p>How to get in, how to stay in, and how to get back in.</p>',
    category: 'On the water',
    cover: ['pond', '#a9cfe8'],
    from: 8,
    to: 20,
    teacher: DANIEL,
    learners: [CHLOE],
    ways: [{ type: 'self', name: 'With a swimming badge', password: 'paddle' }],
    topics: [PLACE_AND_TIME],
  },
  {
    fullname: 'A surprise for the summer party',
    summary: '<p>Not a word to the learners.</p>',
    category: 'Outdoors',
    cover: ['paint', '#fdcb6e'],
    hidden: true,
    from: 0,
    teacher: MARTA,
    learners: [],
    topics: [],
  },
];
