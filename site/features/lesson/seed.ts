/*
 * Builds the stored lessons from their plans, and some finished retakes of the first one. Plans
 * name pages by title: makePages turns these titles into ids and jumps, and makeRetake looks pages
 * up by title again and replays the given answers through toData, findAnswer and jumpOf. The
 * retakes can therefore only be made once the lessons exist. The lessons share one pair of id
 * counters that only grow, which keeps page and answer ids unique across them.
 */
import { moduleContext } from '../../files';
import { CHLOE, SAMIR } from '../../seed/course-plans';
import type { School } from '../../seed/courses';
import { frogSound } from '../../seed/recordings';
import { findAnswer, jumpOf } from './marking';
import { LESSON_PLANS, type PagePlan, type WayPlan } from './plans';
import type { LessonSettings, StoredLesson, StoredPage, StoredRetake, StoredStep, StoredWay } from './records';

/** What was typed, which answers were chosen, by their places, or the partners of the rows. */
type Given = string | readonly number[] | readonly string[];

interface TakenRetake {
  userid: number;
  daysAgo: number;
  minutes: number;
  /**
   * By the title of the page. The order in which they are written becomes the order of the steps.
   */
  answers: Readonly<Record<string, Given>>;
  /** Points that a teacher gave for the essay. */
  essay?: number;
}

const MINUTE = 60;
const DAY = 24 * 60 * MINUTE;
/**
 * These two are jumps but no page ids. Page ids start at 1, so neither -1 nor 0 can be mistaken
 * for a page.
 */
const END = -1;
const SAME_PAGE = 0;
const SETTINGS: LessonSettings = {
  slideshow: false,
  width: 0,
  height: 0,
  progressbar: true,
  timelimit: 0,
  retake: true,
  displayMenu: false,
  password: '',
  maxattempts: 0,
  minquestions: 0,
  mintime: 0,
  practice: false,
  customscoring: false,
  ongoing: false,
  allowoffline: true,
  next: 0,
};

/** Of the walk around the pond. */
const TAKEN: readonly TakenRetake[] = [
  {
    userid: SAMIR,
    daysAgo: 9,
    minutes: 4,
    answers: {
      'Who is calling?': [1],
      'Who comes up for air?': [0, 2],
      'How many legs?': '8',
      'The heron': [1],
      'Who eats whom?': ['Water flea', 'Tadpole', 'Algae'],
      'What will you remember?': '<p>That the heron did not move for ten minutes. I did.</p>',
    },
    essay: 1,
  },
  {
    userid: SAMIR,
    daysAgo: 2,
    minutes: 7,
    answers: {
      'What floats there?': 'tadpoles',
      'Who comes up for air?': [0, 1],
      'How many legs?': '6',
      'The heron': [0],
      'Who eats whom?': ['Tadpole', 'Water flea', 'Algae'],
      'What will you remember?': '<p>A water flea has <strong>one eye</strong>, and it looks surprised.</p>',
    },
  },
  {
    userid: CHLOE,
    daysAgo: 3,
    minutes: 11,
    answers: {
      'Who is calling?': [0],
      'Who comes up for air?': [0, 1],
      'How many legs?': '6',
      'The heron': [0],
      'Who eats whom?': ['Tadpole', 'Algae', 'Water flea'],
    },
  },
];

export function seedLessons(school: School): { lessons: StoredLesson[]; lessonRetakes: StoredRetake[] } {
  const ids = { page: 0, answer: 0 };
  const lessons = LESSON_PLANS.map(({ section, name, about, groupmode, pages, media, next, ...settings }) => {
    const lesson = { type: 'lesson', name, about, groupmode };
    const { id, instance } = school.addLesson(school.findSection(section), lesson);
    if (media) {
      school.files.add(moduleContext(id), 'mod_lesson', 'mediafile', media, 'audio/wav', frogSound());
    }
    // What a plan sets wins over the defaults, and next becomes the id of the lesson that the plan
    // names, or 0 without one.
    return {
      id: instance,
      settings: { ...SETTINGS, ...settings, next: next ? school.findLesson(next).id : 0 },
      pages: makePages(pages, ids),
    };
  });
  // Titles in TAKEN have to exist in the first plan, since makeRetake takes it for granted that it
  // finds them.
  return { lessons, lessonRetakes: TAKEN.map((taken, index) => makeRetake(school.now, lessons[0], taken, index)) };
}

function makePages(plans: readonly PagePlan[], ids: { page: number; answer: number }): StoredPage[] {
  // The whole block of ids is taken before a page is made, so a jump may point to a page further
  // on. With ids.page at 4 and three plans, the pages get 5, 6 and 7.
  const first = ids.page + 1;
  ids.page += plans.length;
  const find = (title: string) => (title === 'end' ? END : first + plans.findIndex((plan) => plan.title === title));
  const makeWay = ({ answer, response = '', score = 0, to }: WayPlan, place: number, type: string): StoredWay => {
    const next = place + 1 < plans.length ? first + place + 1 : END;
    // Without a target of its own, an answer that scores goes on and another one stays on the
    // page; content and essay pages go on whatever the score. On the second of three pages that
    // start at 5, next is 5 + 1 + 1 = 7, and on the third it is END.
    const goesOn = score > 0 || type === 'content' || type === 'essay';
    const jumpto = typeof to === 'object' ? to.map(find) : to ? find(to) : goesOn ? next : SAME_PAGE;
    return { id: ++ids.answer, answer, response, score, jumpto };
  };
  return plans.map(({ title, text, type, ways, multi = false, isInMenu = type === 'content' }, place) => ({
    id: first + place,
    title,
    contents: text,
    type,
    multi,
    isInMenu,
    answers: ways.map((way) => makeWay(way, place, type)),
  }));
}

function makeRetake(now: number, lesson: StoredLesson, taken: TakenRetake, index: number): StoredRetake {
  const { userid, daysAgo, minutes, answers, essay } = taken;
  // Counts the earlier entries of the same user, so these have to stand oldest first: Samir's get
  // 1 and 2, Chloe's gets 1.
  const retake = 1 + TAKEN.slice(0, index).filter((other) => other.userid === userid).length;
  const timestart = now - daysAgo * DAY;
  const steps = Object.entries(answers).map(([title, given], place): StoredStep => {
    const page = lesson.pages.find((own) => own.title === title)!;
    const data = toData(page, given);
    const answer = findAnswer(page, data);
    // Without an answer, or with a jump of 0, the step goes to the page that follows in the
    // lesson, so it must not be on the last one.
    const next = (answer && jumpOf(answer, { userid, retake })) || lesson.pages[lesson.pages.indexOf(page) + 1].id;
    // An essay without points stays undefined, which keeps it apart from one that got 0.
    const score = page.type === 'essay' ? essay : (answer?.score ?? 0);
    return { pageid: page.id, data, answerid: answer?.id ?? 0, score, next, time: timestart + place * MINUTE };
  });
  const [first, last] = [lesson.pages[0].id, lesson.pages.at(-1)!.id];
  // The first and the last page are added here, as the answers need not name them.
  const seen = [first, ...steps.map(({ pageid }) => pageid), last];
  const timeend = timestart + minutes * MINUTE;
  return {
    instance: lesson.id,
    userid,
    retake,
    timestart,
    timeend,
    isLeft: false,
    lastpage: last,
    seen,
    ways: [],
    steps,
  };
}

function toData({ answers, type, multi }: StoredPage, given: Given): Record<string, string> {
  if (typeof given === 'string') {
    return { answer: given };
  }
  if (type === 'matching') {
    // The first two answers of a matching page are no rows, so the partner of row 0 belongs to
    // answers[2].
    return Object.fromEntries(given.map((partner, row) => [`response[${answers[row + 2].id}]`, String(partner)]));
  }
  const chosen = given.map((place) => answers[Number(place)].id);
  // With multi, the places [0, 2] become two fields with the value 1, named after the ids of these
  // answers. Otherwise only the first place counts.
  return multi ? Object.fromEntries(chosen.map((id) => [`answer[${id}]`, '1'])) : { answerid: String(chosen[0]) };
}
