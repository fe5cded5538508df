/*
 * Holds lessons as plain data in which pages and activities are referred to by title or name, not
 * by number. A lesson carries its settings and a list of pages, and a page carries its ways, whose
 * order has a meaning for some page types. The compiler checks the shape of all this but not the
 * links: a `to` is a plain string, so whoever renames a page must also change the ways that lead
 * to it.
 */
import type { LessonPageType } from '@contract/lesson';
import type { LessonSettings } from './records';

/** One way to answer a page; see `LessonAnswer`. */
export interface WayPlan {
  /**
   * What it holds depends on the page type: the label of a button, a choice, a pattern such as
   * `tadpole*`, a number, or a range such as `4:5`. On a matching page the first two are empty and
   * stand for right and wrong, and the later ones are the things that need a partner.
   */
  answer: string;
  /**
   * Feedback in HTML, except in the pairs of a matching page: there it is the plain text that
   * belongs to `answer`, such as `Tadpole` for `Diving beetle`.
   */
  response?: string;
  /**
   * Above 0 the answer is right. How far above matters only with `customscoring`, as in the lesson
   * about the rope, where one question has choices with 5 points, 1 point and none.
   */
  score?: number;
  /** Title of a page, or "end"; of several chance draws one. Missing: right answers lead on, wrong ones do not. */
  to?: string | readonly string[];
}

export interface PagePlan {
  /**
   * Also what a `to` names, so two pages of one lesson with the same title could not be told apart
   * by it.
   */
  title: string;
  text: string;
  type: LessonPageType;
  /**
   * Order counts: for short answers and numbers the first way that fits is taken, and a matching
   * page begins with its two outcomes.
   */
  ways: readonly WayPlan[];
  /**
   * For questions with several right ways: all of them must be chosen, and nothing else.
   */
  multi?: true;
  isInMenu?: boolean;
}

/**
 * `next` is taken out of the settings because it is a module id there, while a plan gives the name
 * of the activity; a string could not override a number.
 */
interface LessonPlan extends Partial<Omit<LessonSettings, 'next'>> {
  section: string;
  name: string;
  about: string;
  /**
   * A retake begins at the first page, and "next page" means the next one in this order.
   */
  pages: readonly PagePlan[];
  groupmode?: 2;
  /** Name of a sound that belongs to the lesson. */
  media?: string;
  /** Name of the activity to which the end leads. */
  next?: string;
}

/**
 * The lesson at the pond uses all seven page types and one way that is drawn by chance. The
 * squares are built by `map`: 7, 9 and 12 become pages with the answers 49, 81 and 144, under a
 * limit of 20 seconds for all three. The rope has points of its own, at most 5 for the choice and
 * 4 for the essay, so 9 in all, and allows no second retake. The reading room asks for a password
 * and is there to practise.
 */
export const LESSON_PLANS: readonly LessonPlan[] = [
  {
    section: 'Summer: the crowded pond',
    name: 'Which way around the pond?',
    about: '<p>Choose your way, and see whom you meet. You can walk as often as you like.</p>',
    displayMenu: true,
    maxattempts: 3,
    ongoing: true,
    groupmode: 2,
    media: 'what-you-hear.wav',
    next: 'Frogs, toads and newts',
    pages: [
      {
        title: 'At the gate',
        type: 'content',
        text: '<p>It is six in the morning. The grass is wet, and something is calling from the reeds.</p><p>Which way do you take?</p>',
        ways: [
          { answer: 'Along the reeds', to: 'Who is calling?' },
          { answer: 'Over the footbridge', to: 'What floats there?' },
          { answer: 'Let the wind decide', to: ['Who is calling?', 'What floats there?'] },
        ],
      },
      {
        title: 'Who is calling?',
        type: 'multichoice',
        text: '<p>A deep croak, then silence, then the same croak again. Who is it?</p>',
        ways: [
          {
            answer: 'A <em>common frog</em>',
            score: 1,
            response: '<p>Yes. He has been at it since March.</p>',
            to: 'Who comes up for air?',
          },
          {
            answer: 'A heron',
            response: '<p>A heron shrieks, and then everybody else is silent. Here is somebody smaller.</p>',
            to: 'What floats there?',
          },
          { answer: 'A gate that wants oil', response: '<p>It does want oil. But listen again.</p>' },
        ],
      },
      {
        title: 'What floats there?',
        type: 'shortanswer',
        text: '<p>Hundreds of black commas wriggle under the bridge. What are they called?</p>',
        ways: [
          { answer: 'tadpole*', score: 1, response: '<p>Tadpoles. In June they get legs.</p>' },
          { answer: '*frog*', response: '<p>They will be. What are they now?</p>' },
        ],
      },
      {
        title: 'Who comes up for air?',
        type: 'multichoice',
        multi: true,
        text: '<p>Two of these have to come up to breathe. Which ones?</p>',
        ways: [
          { answer: 'The newt', score: 1 },
          { answer: 'The water beetle', score: 1 },
          { answer: 'The stickleback', response: '<p>A stickleback has gills, and stays below.</p>' },
        ],
      },
      {
        title: 'How many legs?',
        type: 'numerical',
        text: '<p>A pond skater runs across the water. On how many legs?</p>',
        ways: [
          { answer: '6', score: 1, response: '<p>Six, like all insects. It rows with the middle ones.</p>' },
          { answer: '4:5', response: '<p>Close. The front ones are short, and easy to miss.</p>' },
        ],
      },
      {
        title: 'The heron',
        type: 'truefalse',
        text: '<p>A heron that stands still is asleep.</p>',
        ways: [
          { answer: 'False', score: 1, response: '<p>It has breakfast in mind.</p>' },
          { answer: 'True', response: '<p>Tell that to the frog.</p>', to: 'Who eats whom?' },
        ],
      },
      {
        title: 'Who eats whom?',
        type: 'matching',
        text: '<p>Give everybody their meal.</p>',
        ways: [
          { answer: '', score: 1, response: '<p>That is a food chain.</p>' },
          { answer: '', response: '<p>Somebody would go hungry.</p>' },
          { answer: 'Diving beetle', response: 'Tadpole' },
          { answer: 'Stickleback', response: 'Water flea' },
          { answer: 'Water flea', response: 'Algae' },
        ],
      },
      {
        title: 'What will you remember?',
        type: 'essay',
        text: '<p>One thing that you saw, in a sentence or two.</p>',
        ways: [{ answer: '', score: 1 }],
      },
      {
        title: 'Back at the gate',
        type: 'content',
        text: '<p>The sun is over the trees. Your boots are full of water, and it was worth it.</p>',
        ways: [
          { answer: 'Finish the walk', to: 'end' },
          { answer: 'Once more around', to: 'At the gate' },
        ],
      },
    ],
  },
  {
    section: 'Twelve knots',
    name: 'Squares against the clock',
    about: '<p>Twenty seconds, three squares. Breathe in first.</p>',
    timelimit: 20,
    minquestions: 3,
    pages: [7, 9, 12].map((number) => ({
      title: `${number} squared`,
      type: 'numerical',
      text: `<p>What is ${number} × ${number}?</p>`,
      ways: [{ answer: String(number * number), score: 1 }],
    })),
  },
  {
    section: 'Twelve knots',
    name: 'The rope stretchers',
    about:
      '<p>How to lay a right angle with nothing but a rope. You can take this lesson only once, so take your time.</p>',
    retake: false,
    customscoring: true,
    ongoing: true,
    displayMenu: true,
    pages: [
      {
        title: 'A rope with twelve knots',
        type: 'content',
        text: '<p>Tie twelve knots at the same distance, and join the ends. Now three people pull.</p>',
        ways: [{ answer: 'Where do they stand?' }],
      },
      {
        title: 'Where they stand',
        type: 'multichoice',
        text: '<p>How long must the three sides be, to make a right angle?</p>',
        ways: [
          { answer: '3, 4 and 5', score: 5, response: '<p>Yes, and nobody needs a ruler.</p>' },
          { answer: '4, 4 and 4', score: 1, response: '<p>A fine triangle, but its angles are all the same.</p>' },
          { answer: '2, 5 and 5', response: '<p>That one is as sharp as a tent.</p>', to: 'Why it works' },
        ],
      },
      {
        title: 'Why it works',
        type: 'essay',
        isInMenu: true,
        text: '<p>Explain to a friend why this makes a right angle.</p>',
        ways: [{ answer: '', score: 4 }],
      },
    ],
  },
  {
    section: 'This month',
    name: 'The locked reading room',
    about: '<p>The password is the last word on page 1 of this month’s book.</p>',
    password: 'lighthouse',
    mintime: 60,
    practice: true,
    slideshow: true,
    width: 560,
    height: 380,
    progressbar: false,
    pages: [
      {
        title: 'The door',
        type: 'content',
        text: '<p>It smells of paper and rain. On the desk lies an open book.</p>',
        ways: [{ answer: 'Read the open page' }, { answer: 'Close the door again', to: 'end' }],
      },
      {
        title: 'The open page',
        type: 'truefalse',
        text: '<p>“The light went out at ten past four.” Is that a good first sentence?</p>',
        ways: [
          { answer: 'Yes', score: 1, response: '<p>You want to know why. So did we.</p>' },
          { answer: 'No', response: '<p>Then write a better one, and bring it on Friday.</p>', to: 'end' },
        ],
      },
    ],
  },
];
