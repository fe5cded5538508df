/*
 * Turns quiz plans into stored quizzes and stored attempts for one school. The plans are plain
 * data, and what they leave out comes from one set of default settings. For each plan the code
 * first settles the lesson, then builds the quiz, with its pictures put among the school's files,
 * and only then records attempts, since these need the pages to know their slots. The attempts of
 * all quizzes share one list whose length gives the next id, so the order of the plans decides the
 * ids. Times count back from the school's own `now`.
 */
import { moduleContext } from '../../files';
import { CHLOE, LENA, SAMIR } from '../../seed/course-plans';
import type { School } from '../../seed/courses';
import { CELLAR_QUIZZES } from './cellar-quizzes';
import { questionsOf } from './questions';
import type { GivenAnswers, QuizPlan } from './plan';
import type { QuizSettings, StoredAttempt, StoredQuiz } from './records';
import { SUMMER_QUESTIONS } from './summer-questions';
import type { QuestionPlan } from './types';

/**
 * Times in this module are in seconds: `30 * MINUTE` is 1800.
 */
const MINUTE = 60;
/**
 * 86400 seconds. It serves both as a grace period and as the distance between past attempts.
 */
const DAY = 24 * 60 * MINUTE;
/**
 * Settings for a quiz whose plan says nothing else. They are merged one level deep: a plan with
 * its own `review` replaces the whole object and keeps nothing of this one, which is why the class
 * test spells out all six entries. The same holds for `feedback`, whose lower bounds run from high
 * to low and end at 0, so that the last text is left for the weakest results.
 */
const SETTINGS: QuizSettings = {
  timelimit: 0,
  grade: 10,
  decimalpoints: 1,
  autosaveperiod: MINUTE,
  preferredbehaviour: 'deferredfeedback',
  isSequential: false,
  grademethod: 'highest',
  allowoffline: false,
  password: '',
  maxattempts: 0,
  grace: 0,
  ownrule: '',
  goggles: false,
  review: { attempt: true, marks: 2, correctness: true, feedback: true, rightanswer: true, overallfeedback: true },
  feedback: [
    [0.8, '<p>Very well done. You could explain this to the others.</p>'],
    [0.5, '<p>Good. Look once more at what went wrong, then try again.</p>'],
    [0, '<p>This was hard. Read the pages of this section again and come back.</p>'],
  ],
};
/**
 * Section titles are lookup keys here. They go to `school.findSection`, so the wording has to be
 * the one the course uses.
 */
const SPRING = 'Spring: first signs';
const SUMMER = 'Summer: the crowded pond';

/**
 * The keys in `taken` and `begun` are slot numbers, which run on across pages, and a description
 * uses one up too. In the first plan slot 1 is the description, slot 4 opens the second page and
 * slot 6 asks for the young of a frog. A question put in or taken out shifts the slots after it,
 * so the answers must be renumbered along with it. A plan without `section` is matched by name to
 * a lesson that the school already has, so such a name cannot be changed here alone.
 */
const PLANS: readonly QuizPlan[] = [
  {
    name: 'Whose eggs are these?',
    autosaveperiod: 5,
    allowoffline: true,
    pages: [
      [
        {
          type: 'description',
          text: '<p>All of these lay in our pond last April. <strong>Nothing was taken out</strong>, only looked at.</p>',
        },
        {
          type: 'multichoice',
          text: '<p>A clump like a handful of glass beads floats near the surface. Whose eggs are these?</p>',
          options: [
            { text: 'A common frog’s', isRight: true, feedback: 'Yes. The sun warms them there.' },
            { text: 'A common toad’s', feedback: 'A toad lays strings.' },
            { text: 'A smooth newt’s', feedback: 'A newt lays them one by one.' },
          ],
          explanation: '<p>Frogs lay clumps, toads lay strings, newts wrap each egg into a leaf.</p>',
        },
        {
          type: 'multichoice',
          text: '<p>A toad’s string of eggs can be two metres long.</p>',
          isRow: true,
          options: [{ text: 'True', isRight: true }, { text: 'False' }],
        },
      ],
      [
        {
          type: 'multichoice',
          text: '<p>Which of these breathe air when they are grown up?</p>',
          multi: true,
          options: [
            { text: 'Frogs', isRight: true },
            { text: 'Newts', isRight: true },
            { text: 'Sticklebacks' },
            { text: 'Tadpoles' },
          ],
        },
        {
          type: 'match',
          text: '<p>What does each of them lay its eggs on?</p>',
          mark: 3,
          pairs: [
            ['Common frog', 'the surface, in the sun'],
            ['Common toad', 'stems, wound around them'],
            ['Smooth newt', 'a folded leaf'],
          ],
        },
      ],
      [
        {
          type: 'shortanswer',
          text: '<p>What is the young of a frog called?</p>',
          right: ['tadpole', 'a tadpole', 'tadpoles'],
        },
        {
          type: 'calculated',
          text: '<p>One clump has 1200 eggs. One in a hundred becomes a frog. How many frogs is that?</p>',
          right: 12,
          units: ['frogs', 'eggs'],
        },
      ],
    ],
    taken: [
      [SAMIR, { 2: { answer: '0' }, 3: { answer: '0' }, 4: { option0: '1' }, 6: { answer: 'Tadpole' } }],
      [
        CHLOE,
        { 2: { answer: '1' }, 3: { answer: '0' }, 4: { option0: '1', option1: '1' }, 6: { answer: 'baby frog' } },
      ],
    ],
  },
  {
    name: 'Warm-up: squares and roots',
    preferredbehaviour: 'immediatefeedback',
    decimalpoints: 0,
    grademethod: 'last',
    pages: [
      [
        {
          type: 'calculated',
          text: '<p>What is the square of 12?</p>',
          right: 144,
          explanation: '<p>12 × 12 = 144, a gross.</p>',
        },
        {
          type: 'multichoice',
          text: '<p>Between which two numbers does the root of 50 lie?</p>',
          options: [
            { text: '6 and 7' },
            { text: '7 and 8', isRight: true, feedback: '7² = 49 and 8² = 64.' },
            { text: '24 and 26' },
          ],
        },
      ],
      [
        {
          type: 'calculated',
          text: '<p>A square garden covers 81 m². How long is its fence on one side?</p>',
          right: 9,
          units: ['m', 'm²', 'cm'],
          unitsAs: 'select',
        },
        {
          type: 'shortanswer',
          text: '<p>Which number is its own square, besides 0?</p>',
          right: ['1', 'one'],
        },
      ],
    ],
    taken: [
      [LENA, { 1: { answer: '144' }, 2: { answer: '0' }, 3: { answer: '9', unit: 'm' } }],
      [LENA, { 1: { answer: '144' }, 2: { answer: '1' }, 3: { answer: '9', unit: 'm' } }],
    ],
  },
  {
    section: SUMMER,
    name: 'One minute at the pond',
    about: '<p>Four quick ones. Marta writes the password on the board.</p>',
    timelimit: MINUTE,
    password: 'heron',
    autosaveperiod: 5,
    maxattempts: 2,
    pages: [
      [
        {
          type: 'multichoice',
          text: '<p>Which of them walks on the water?</p>',
          options: [{ text: 'The pond skater', isRight: true }, { text: 'The water boatman' }, { text: 'The leech' }],
        },
        {
          type: 'shortanswer',
          text: '<p>Which bird stands still until a fish comes by?</p>',
          right: ['heron', 'a heron', 'the heron'],
        },
      ],
      [
        { type: 'calculated', text: '<p>How many legs do three pond skaters have?</p>', right: 18 },
        {
          type: 'multichoice',
          text: '<p>Water lilies have roots.</p>',
          isRow: true,
          options: [{ text: 'True', isRight: true }, { text: 'False' }],
        },
      ],
    ],
  },
  {
    section: SUMMER,
    name: 'Up the food chain, step by step',
    about: '<p>No way back: each answer leads to the next question. Say also how sure you are.</p>',
    isSequential: true,
    allowoffline: true,
    preferredbehaviour: 'deferredcbm',
    grademethod: 'first',
    pages: [
      [
        {
          type: 'multichoice',
          text: '<p>Who makes food out of sunlight?</p>',
          options: [{ text: 'Algae', isRight: true }, { text: 'Water fleas' }, { text: 'Perch' }],
        },
      ],
      [
        {
          type: 'multichoice',
          text: '<p>Who eats algae?</p>',
          options: [{ text: 'Herons' }, { text: 'Water fleas', isRight: true }, { text: 'Perch' }],
        },
      ],
      [
        {
          type: 'shortanswer',
          text: '<p>Who stands at the top, on one leg?</p>',
          right: ['heron', 'the heron', 'a heron'],
        },
      ],
    ],
  },
  {
    section: SUMMER,
    name: 'A summer’s day at the pond',
    about: '<p>A bit of everything: choose, fill in, sort, drag and write.</p>',
    allowoffline: true,
    pages: SUMMER_QUESTIONS,
  },
  {
    section: SPRING,
    name: 'Tell us about one animal',
    about: '<p>Two answers in your own words. Marta reads them all.</p>',
    maxattempts: 1,
    pages: [
      [
        {
          type: 'essay',
          format: 'html',
          mark: 5,
          text: '<p>Choose an animal of our pond. How does it spend its day?</p>',
        },
        { type: 'essay', format: 'plain', mark: 2, text: '<p>What would you like to ask it?</p>' },
      ],
    ],
  },
  {
    section: SPRING,
    name: 'Class test: the first signs',
    about: '<p>Everybody writes it this week. You hear your results once all of you have.</p>',
    maxattempts: 1,
    review: {
      attempt: true,
      marks: 1,
      correctness: false,
      feedback: false,
      rightanswer: false,
      overallfeedback: false,
    },
    pages: [
      [
        {
          type: 'multichoice',
          text: '<p>Which of them is awake first?</p>',
          options: [{ text: 'The brimstone butterfly', isRight: true }, { text: 'The swift' }, { text: 'The cuckoo' }],
          explanation: '<p>It sleeps among ivy leaves, and flies on the first warm day.</p>',
        },
        {
          type: 'shortanswer',
          text: '<p>Which tree flowers before it has leaves, with yellow catkins?</p>',
          right: ['hazel', 'the hazel', 'a hazel'],
        },
      ],
    ],
    taken: [[LENA, { 1: { answer: '0' }, 2: { answer: 'willow' } }]],
  },
  {
    section: SUMMER,
    name: 'Half an hour about the summer',
    about: '<p>You have one more day to hand in, but not to answer.</p>',
    timelimit: 30 * MINUTE,
    grace: DAY,
    pages: [
      [
        {
          type: 'multichoice',
          text: '<p>Why do fish come to the surface on hot nights?</p>',
          options: [
            { text: 'The water holds less air', isRight: true },
            { text: 'They hunt moths' },
            { text: 'It is cooler there' },
          ],
        },
        {
          type: 'shortanswer',
          text: '<p>Which insect leaves its old skin on a reed?</p>',
          right: ['dragonfly', 'a dragonfly', 'the dragonfly'],
        },
      ],
    ],
    begun: [LENA, 45 * MINUTE, { 1: { answer: '0' } }],
  },
  {
    section: SPRING,
    name: 'Sketch the pond from memory',
    about: '<p>With the drawing board in the browser.</p>',
    ownrule: 'libraryseat',
    pages: [[{ type: 'sketch', text: '<p>Draw the pond as seen from the footbridge.</p>' }]],
  },
  ...CELLAR_QUIZZES,
  {
    section: 'Twelve knots',
    name: 'Is it a right angle?',
    about: '<p>Check each answer at once. A wrong one gets you a hint, and another try.</p>',
    preferredbehaviour: 'immediatefeedback',
    pages: [
      [
        {
          type: 'calculated',
          text: '<p>Two sides of 5 and 12 metres meet in a right angle. How long is the third one?</p>',
          right: 13,
          tips: ['<p>Square both of them first.</p>', '<p>25 and 144 make 169. Of what is that the square?</p>'],
          explanation: '<p>5² + 12² = 13².</p>',
        },
        {
          type: 'multichoice',
          text: '<p>Which rope gives a right angle?</p>',
          options: [
            { text: '2, 3 and 4 knots' },
            { text: '3, 4 and 5 knots', isRight: true, feedback: '9 and 16 make 25.' },
            { text: '4, 4 and 4 knots' },
          ],
          tips: ['<p>Try it with the squares of the numbers.</p>'],
        },
      ],
    ],
  },
];

/**
 * Has side effects on the school: it adds lessons for plans with a section and files for pictures.
 * A second call on the same school would ask for these again. The lookups by name also mean that
 * the courses must be in place before it runs.
 */
export function seedQuizzes(school: School): { quizzes: StoredQuiz[]; quizAttempts: StoredAttempt[] } {
  const quizAttempts: StoredAttempt[] = [];
  // The rest pattern sorts each plan into content and settings. Whatever is not named here ends up
  // in `settings` and is stored with the quiz, so a new field of a plan that is no setting has to
  // be named in this list. The callback also fills `quizAttempts` as it goes, so the plans must be
  // handled one after the other.
  const quizzes = PLANS.map(({ name, section, about = '', pages, taken = [], begun, ...settings }) => {
    // Both branches yield two numbers that must not be mixed up: `id` is the module, used for the
    // place of its files, and `instance` is the quiz itself, to which attempts refer.
    const { id, instance } = section
      ? school.addLesson(school.findSection(section), { type: 'quiz', name, about })
      : school.findLesson(name);
    // Settings of the plan come last in the spread and so win over the defaults. Picture names are
    // made of page and position, both from 0: the cell question, second on the fifth page of the
    // summer quiz, gets `4-1.svg`. That keeps the names apart within a quiz.
    const quiz: StoredQuiz = {
      id: instance,
      settings: { ...SETTINGS, ...settings },
      pages: pages.map((plans, page) => plans.map((plan, index) => storePicture(school, id, `${page}-${index}`, plan))),
    };
    // Records one attempt. It reads `quiz` from the enclosing callback, so it can be called only
    // after the quiz has been built.
    const add = (userid: number, answers: GivenAnswers, timestart: number, isFinished = true) => {
      // Attempts are numbered per learner and quiz, from 1. Lena's two tries at the warm-up get 1
      // and 2, while her first one at another quiz starts at 1 again. This needs older attempts to
      // be added first.
      const earlier = quizAttempts.filter((other) => other.instance === instance && other.userid === userid);
      // The id runs on over all quizzes, unlike `attempt`. A finished attempt lasts seven minutes,
      // 420 seconds, and stands on its last page. One in progress has a `timefinish` of 0 and
      // stands on the first page. Each question gets a slot entry even if the plan gives no answer
      // for it: Samir left out slot 5, which is stored with empty answers.
      quizAttempts.push({
        id: quizAttempts.length + 1,
        instance,
        userid,
        attempt: earlier.length + 1,
        state: isFinished ? 'finished' : 'inprogress',
        timestart,
        timefinish: isFinished ? timestart + 7 * MINUTE : 0,
        currentpage: isFinished ? pages.length - 1 : 0,
        preview: false,
        slots: questionsOf(quiz).map(({ slot }) => ({ answers: answers[slot] ?? {}, sequence: 2, isChecked: false })),
      });
    };
    // Spreads the attempts one day apart, with the last one a day ago. For two entries the starts
    // are `now - 2 * DAY` and `now - 1 * DAY`, so list order is also order in time and the attempt
    // numbers rise with the dates.
    taken.forEach(([userid, answers], index) => add(userid, answers, school.now - (taken.length - index) * DAY));
    // Comes after the finished attempts, so that an open one gets the highest number of its
    // learner.
    if (begun) {
      const [userid, secondsAgo, answers] = begun;
      // In the half-hour quiz the attempt began 45 minutes ago, 2700 seconds. With a limit of 1800
      // it is 900 seconds over its time, but well within the day of grace.
      add(userid, answers, school.now - secondsAgo, false);
    }
    return quiz;
  });
  return { quizzes, quizAttempts };
}

/** The picture becomes a file of the quiz. */
function storePicture({ files }: School, moduleid: number, name: string, plan: QuestionPlan): QuestionPlan {
  // Narrows the union to the plans that have a picture. Others are passed on as the same object,
  // not as a copy.
  if (!('picture' in plan)) {
    return plan;
  }
  // `as const` makes this a tuple of fixed length, which TypeScript needs to accept it as spread
  // arguments in front of further ones.
  const place = [moduleContext(moduleid), 'mod_quiz', 'question'] as const;
  // Builds new objects instead of changing the plan, because plans are shared constants of their
  // modules. Written in place, the address would replace the drawing, and a second run would take
  // that address for a drawing.
  return {
    ...plan,
    picture: { ...plan.picture, source: files.addPicture(...place, `${name}.svg`, plan.picture.source) },
  };
}
