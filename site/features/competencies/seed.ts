/*
 * Builds the competencies of the demo school: a framework, learning plans, what two courses teach,
 * and the evidence from which ratings are later derived. The constants refer to competencies by id
 * and to courses and lessons by name, and the seeding function resolves the names against a school
 * that must already have its courses, lessons and enrolments. Times are given in days around the
 * school's now, so that the histories stay recent whenever the site is created. Besides returning
 * the lists, it adds the activity icons to the school's files.
 */
import type { LearningPlan } from '@contract/competencies';
import type { PlainText, UnixSeconds } from '@contract/common';
import { SITE_CONTEXT } from '../../files';
import type { School } from '../../seed/courses';
import { CHLOE, DANIEL, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import { drawActivityIcon } from '../../seed/pictures';

/** What learners should be able to do. Those below another one name it as their parent. */
export interface FrameworkEntry {
  id: number;
  /** 0 at the top of the framework. */
  parent: number;
  framework: PlainText;
  shortname: PlainText;
  idnumber: PlainText;
  description: string;
  /** Ids of others that belong to the same matter. */
  related: readonly number[];
}

export interface LearnerPlan extends LearningPlan {
  /**
   * The order given here is the order in which the plan lists its competencies.
   */
  competencyids: readonly number[];
}

/** What a course teaches. */
export interface CourseFramework {
  courseid: number;
  /** Whether a rating in the course counts for learning plans, too. */
  pushes: boolean;
  /**
   * An empty moduleids means that the course teaches the competency without an activity for it.
   */
  competencies: readonly { competencyid: number; moduleids: readonly number[] }[];
}

/** One entry in the history of a learner's competency. The last one with a grade is the rating. */
export interface StoredEvidence {
  competencyid: number;
  userid: number;
  /** 0: outside of all courses. */
  courseid: number;
  /** 0: the site itself. */
  actionuserid: number;
  time: UnixSeconds;
  /** From 1 on, by `RATINGS`; 0: says nothing of the rating. */
  grade: number;
  /**
   * When the evidence comes from an event, this names the kind of event and desca what it was
   * about; otherwise description says it in words.
   */
  descidentifier?: string;
  desca?: PlainText;
  description: PlainText;
  note?: string;
}

/**
 * At most one per learner and competency makes sense, as the rating takes the first that it finds.
 */
export interface Review {
  competencyid: number;
  userid: number;
  /** 3: waiting, 4: under way. */
  status: 3 | 4;
}

export interface CompetencyLists {
  frameworkEntries: FrameworkEntry[];
  learningPlans: LearnerPlan[];
  courseFrameworks: CourseFramework[];
  competencyEvidence: StoredEvidence[];
  competencyReviews: Review[];
}

const DAY = 24 * 60 * 60;
const SCIENCE = 'Working like a scientist';
const NATURALIST = 'Young naturalist';
const YEAR_9 = { shortname: 'Year 9 science' };
/**
 * Names for the ids that are used again below; the headings 1, 2, 3 and 8 appear as plain numbers.
 * RIGHT_ANGLE belongs to another framework, so it is not in the table that follows but is added
 * while seeding.
 */
const [WATCH, DRAW, SAMPLE, NUMBERS, FOOD_WEB, DOUBT, RIGHT_ANGLE] = [4, 5, 6, 7, 9, 10, 11];

/**
 * Every parent and related id has to exist, because describing an entry looks them all up and
 * refuses when one is missing. A relation is shown only on the side that names it: SAMPLE lists
 * DOUBT, but DOUBT lists nothing.
 */
const FRAMEWORK: readonly (readonly [
  id: number,
  parent: number,
  shortname: string,
  idnumber: string,
  description: string,
  related?: readonly number[],
])[] = [
  [1, 0, 'Field work', 'F', '<p>Everything that is done with boots on.</p>'],
  [2, 1, 'Observing', 'F1', '<p>To see what is there, and not what one expects.</p>'],
  [3, 1, 'Measuring', 'F2', '<p>To put a number on it that somebody else would find, too.</p>'],
  [WATCH, 2, 'Watch without disturbing', 'F1.1', '<p>Sit still for ten minutes, and the pond forgets you.</p>', [DRAW]],
  [
    DRAW,
    2,
    'Draw what is there',
    'F1.2',
    '<p>A pencil sees more than a camera. Count the legs <em>before</em> you draw them.</p>',
    [WATCH],
  ],
  [
    SAMPLE,
    3,
    'Take a clean water sample',
    'F2.1',
    '<p>The jar is rinsed, filled below the surface, closed under water and labelled on the spot.</p>',
    [NUMBERS, DOUBT],
  ],
  [NUMBERS, 3, 'Give every number its unit', 'F2.2', '<p>“Twelve” is not a result. “12 °C” is.</p>', [SAMPLE]],
  [8, 0, 'Explaining', 'E', ''],
  [FOOD_WEB, 8, 'Explain who depends on whom', 'E1', '<p>Follow the energy through at least eight living things.</p>'],
  [DOUBT, 8, 'Say what would prove you wrong', 'E2', '<p>An idea that nothing could disprove explains nothing.</p>'],
];

/** How Lena learned to take a sample, by days before today. */
const HISTORY: readonly (readonly [days: number, entry: Partial<StoredEvidence>])[] = [
  [150, { description: 'Brought over from the paper report of year 8.', grade: 1, actionuserid: MARTA }],
  [
    120,
    {
      descidentifier: 'evidence_evidenceofpriorlearninglinked',
      desca: 'Certificate of the county’s water watch',
      actionuserid: LENA,
    },
  ],
  [
    118,
    {
      descidentifier: 'evidence_evidenceofpriorlearningunlinked',
      desca: 'A photo of my old jar',
      actionuserid: LENA,
    },
  ],
  [
    90,
    { descidentifier: 'evidence_courserestored', desca: 'Biology: Life in the pond', actionuserid: DANIEL, grade: 1 },
  ],
  [41, { descidentifier: 'evidence_coursemodulecompleted', desca: 'How to take a water sample', grade: 2 }],
  [33, { descidentifier: 'evidence_coursecompleted', desca: 'Water for beginners', grade: 2 }],
  [32, { descidentifier: 'evidence_competencyrule', grade: 2 }],
  [
    20,
    {
      descidentifier: 'evidence_manualoverrideincourse',
      desca: 'Biology: Life in the pond',
      actionuserid: MARTA,
      grade: 2,
      note: '<p>The jar was clean. The label was on the <em>lid</em>, and the lid was on another jar.</p>',
    },
  ],
  [12, { descidentifier: 'evidence_manualoverrideinplan', desca: NATURALIST, actionuserid: DANIEL, grade: 3 }],
  [
    3,
    {
      descidentifier: 'evidence_manualoverride',
      actionuserid: MARTA,
      grade: 4,
      note: '<p>Ten samples in a row without a fault, and you have shown Samir how it is done. <strong>Well done!</strong></p>',
    },
  ],
];

/** Ratings that a teacher gave by hand in a course. */
const RATINGS_BY_HAND: readonly (readonly [course: string, competencyid: number, userid: number, grade: number])[] = [
  ['Biology: Life in the pond', DRAW, LENA, 4],
  ['Biology: Life in the pond', FOOD_WEB, LENA, 2],
  ['Biology: Life in the pond', SAMPLE, SAMIR, 3],
  ['Biology: Life in the pond', DRAW, SAMIR, 1],
  ['Biology: Life in the pond', DRAW, CHLOE, 2],
  ['Mathematics: Right triangles', RIGHT_ANGLE, LENA, 3],
];

type PlanSeed = Pick<LearnerPlan, 'userid' | 'name' | 'status' | 'competencyids' | 'template'> & {
  /** In so many days. */
  due?: number;
};

/**
 * Shared by the plans of Lena and Samir. Lena comes out proficient in SAMPLE and DRAW, both with
 * grade 4, but not in FOOD_WEB with grade 2, nor in NUMBERS and DOUBT, which have no evidence: 2
 * of 5, or 40 percent.
 */
const NATURALISTS = [SAMPLE, DRAW, NUMBERS, FOOD_WEB, DOUBT];
/**
 * Ids follow the position in this list, so a plan inserted in the middle would renumber those
 * after it. A negative due lies in the past, and a plan without due gets the duedate 0. The plan
 * with no competencies covers the empty case, for which the statistics give 0 percent.
 */
const PLANS: readonly PlanSeed[] = [
  { userid: LENA, name: NATURALIST, status: 1, due: 60, template: YEAR_9, competencyids: NATURALISTS },
  { userid: LENA, name: 'Guide for the open day', status: 3, due: 20, competencyids: [WATCH, FOOD_WEB] },
  { userid: LENA, name: 'Helper in the lab', status: 4, competencyids: [SAMPLE, NUMBERS] },
  { userid: LENA, name: 'First steps outdoors', status: 2, due: -90, competencyids: [DRAW] },
  { userid: LENA, name: 'My summer at the pond', status: 0, competencyids: [] },
  { userid: SAMIR, name: NATURALIST, status: 1, due: 60, template: YEAR_9, competencyids: NATURALISTS },
];

/** The type of an activity, and the colour of its icon. */
const ICONS = { page: '#1a5394', assign: '#b5436b', quiz: '#b5436b' };

/**
 * Needs the school's modules, courses and enrolments in place, since lessons, courses and teachers
 * are all looked up here.
 */
export function seedCompetencies(school: School): CompetencyLists {
  const { files, records, now } = school;
  // The file is named after the type of the activity, which is how the course pages find it; a key
  // that differs from the modname would leave those activities without an icon.
  for (const [modname, colour] of Object.entries(ICONS)) {
    files.addPicture(SITE_CONTEXT, 'competency', 'icons', `${modname}.svg`, drawActivityIcon(colour));
  }
  // The full name has to match exactly, or reading the id fails and stops the seeding.
  const findCourse = (name: string) => records.courses.find(({ fullname }) => fullname === name)!.id;
  const lessons = (...names: string[]) => names.map((name) => school.findLesson(name).id);
  const biology = findCourse('Biology: Life in the pond');
  // Defaults for one piece of evidence: Lena, the water sample, no course, the site as actor and
  // no grade. HISTORY overrides some of them, but its courseid is set afterwards from desca: only
  // the entries of 90 and 20 days ago name the biology course and belong to it, all others get 0.
  const entry = { competencyid: SAMPLE, userid: LENA, courseid: 0, actionuserid: 0, grade: 0, description: '' };
  return {
    frameworkEntries: [
      ...FRAMEWORK.map(([id, parent, shortname, idnumber, description, related = []]) => ({
        ...{ id, parent, shortname, idnumber, description, related },
        framework: SCIENCE,
      })),
      {
        id: RIGHT_ANGLE,
        parent: 0,
        framework: 'Mathematics that one can use',
        shortname: 'Find a right angle anywhere',
        idnumber: 'M1',
        description: '',
        related: [],
      },
    ],
    learningPlans: PLANS.map(({ due, ...plan }, index) => ({
      ...plan,
      id: index + 1,
      duedate: due === undefined ? 0 : now + due * DAY,
    })),
    courseFrameworks: [
      {
        courseid: biology,
        pushes: true,
        competencies: [
          { competencyid: SAMPLE, moduleids: lessons('How to take a water sample') },
          { competencyid: DRAW, moduleids: lessons('Draw a food web') },
          { competencyid: FOOD_WEB, moduleids: lessons('Draw a food web', 'Whose eggs are these?', 'Who eats whom') },
          { competencyid: WATCH, moduleids: [] },
        ],
      },
      {
        courseid: findCourse('Mathematics: Right triangles'),
        pushes: false,
        competencies: [{ competencyid: RIGHT_ANGLE, moduleids: lessons('How high is the tower?') }],
      },
    ],
    competencyEvidence: [
      ...HISTORY.map(([days, evidence]) => ({
        ...entry,
        ...evidence,
        courseid: evidence.desca === 'Biology: Life in the pond' ? biology : 0,
        time: now - days * DAY,
      })),
      ...RATINGS_BY_HAND.map(([course, competencyid, userid, grade]) => {
        const courseid = findCourse(course);
        // The first teacher enrolled in the course stands as the one who rated; a course without
        // any would stop the seeding.
        const teacher = records.enrolments.find((own) => own.courseid === courseid && own.role === 'teacher')!;
        // All of these are 8 days old. The biology ones reach the learning plans as well, because
        // that course pushes its ratings; Lena's grade in mathematics counts in its course alone.
        return {
          ...{ ...entry, competencyid, userid, courseid, grade },
          descidentifier: 'evidence_manualoverrideincourse',
          desca: course,
          actionuserid: teacher.userid,
          time: now - 8 * DAY,
        };
      }),
    ],
    competencyReviews: [
      { competencyid: NUMBERS, userid: LENA, status: 3 },
      { competencyid: FOOD_WEB, userid: LENA, status: 4 },
    ],
  };
}
