import type { UnixSeconds } from '@contract/common';
import { courseContext } from '../files';
import type { SiteRecords } from '../records';
import type { SeedFiles } from './files';
import { type Motif, drawCover } from './pictures';

const WEEK = 7 * 24 * 60 * 60;
const WELCOME = '<p>A small school on a hill, with a pond, a tower and a library that is never quite quiet.</p>';
const [MARTA, DANIEL, LENA, SAMIR, CHLOE] = [1, 2, 3, 4, 5];

interface Plan {
  fullname: string;
  summary: string;
  cover: [Motif, sky: string];
  /** Weeks from today. */
  from: number;
  /** Missing: without an end. */
  to?: number;
  teacher: number;
  learners: number[];
  modules: [modname: string, name: string, description: string][];
}

const PLANS: readonly Plan[] = [
  {
    fullname: 'Biology: Life in the pond',
    summary:
      '<p>We follow one pond through the seasons: who lives there, who eats whom, and what the water tells us.</p>',
    cover: ['pond', '#bfe3e0'],
    from: -12,
    to: 12,
    teacher: MARTA,
    learners: [LENA, SAMIR, CHLOE],
    modules: [
      ['forum', 'Pond diary', '<p>Post what you saw at the pond this week. A photo is welcome.</p>'],
      ['page', 'How to take a water sample', '<p>A clean jar, a steady hand, and a label with the date.</p>'],
      ['assign', 'Draw a food web', '<p>At least eight living things from our pond, joined by arrows.</p>'],
    ],
  },
  {
    fullname: 'Mathematics: Right triangles',
    summary: '<p>From the rope with twelve knots to the height of the school tower, without climbing it.</p>',
    cover: ['triangles', '#2766ad'],
    from: -6,
    to: 6,
    teacher: DANIEL,
    learners: [LENA, SAMIR],
    modules: [
      ['quiz', 'Warm-up: squares and roots', '<p>Ten short questions. Try it as often as you like.</p>'],
      ['assign', 'How high is the tower?', '<p>Measure a shadow, an angle and your own height. Show your working.</p>'],
    ],
  },
  {
    fullname: 'English: Reading club',
    summary: '<p>One book a month, chosen by vote. Tea is provided.</p>',
    cover: ['books', '#f0d9b5'],
    from: -20,
    teacher: MARTA,
    learners: [LENA, CHLOE],
    modules: [['choice', 'Our next book', '<p>Read the first page of each, then vote.</p>']],
  },
  {
    fullname: 'History: Castles and towns',
    summary: '<p>Why were walls built, who paid for them, and who lived behind them?</p>',
    cover: ['castle', '#a9cfe8'],
    from: -30,
    to: -4,
    teacher: DANIEL,
    learners: [SAMIR, CHLOE],
    modules: [['book', 'A day in a castle', '<p>From the first bell to the last candle, in three chapters.</p>']],
  },
  {
    fullname: 'Chemistry: Acids in the kitchen',
    summary: '<p>Lemon, vinegar, baking soda and red cabbage. Bring an apron.</p>',
    cover: ['flask', '#3d405b'],
    from: 3,
    to: 15,
    teacher: MARTA,
    learners: [SAMIR],
    modules: [['resource', 'Safety in the lab', '<p>One page. Please read it before the first lesson.</p>']],
  },
];

type SchoolYear = Pick<SiteRecords, 'courses' | 'enrolments' | 'modules'>;

export function seedCourses(files: SeedFiles, now: UnixSeconds): SchoolYear {
  const home = { id: 1, fullname: 'Linden Hill School', summary: WELCOME, startdate: 0, enddate: 0 };
  const year: SchoolYear = { courses: [home], enrolments: [], modules: [] };
  for (const { fullname, summary, cover, from, to, teacher, learners, modules } of PLANS) {
    const courseid = year.courses.length + 1;
    year.courses.push({
      id: courseid,
      fullname,
      summary,
      startdate: now + from * WEEK,
      enddate: to === undefined ? 0 : now + to * WEEK,
    });
    files.addPicture(courseContext(courseid), 'course', 'overviewfiles', 'cover.svg', drawCover(...cover));
    year.enrolments.push({ courseid, userid: teacher, role: 'teacher' });
    year.enrolments.push(...learners.map((userid) => ({ courseid, userid, role: 'student' as const })));
    for (const [modname, name, description] of modules) {
      year.modules.push({ id: year.modules.length + 1, courseid, modname, name, description });
    }
  }
  return year;
}
