/*
 * Sets out five sample feedbacks as plain data, which seedFeedbacks turns into stored records.
 * Questions have no ids here: a condition refers to its question by name, and answers stand in the
 * order of the questions. The seed stores these answers without going through takePage, so nothing
 * compares them with the ranges, choices or required flags; they have to fit by themselves. The
 * last plan computes its seventy answers from the number of the morning, so a new site starts with
 * the same ones again.
 */
import type { FeedbackAnswers, FeedbackItemType, FeedbackPresentation } from '@contract/feedback';
import { CHLOE, LENA, SAMIR } from '../../seed/course-plans';
import { AMINA, ELIF, FINN, MEI, NOAH, OSKAR, PRIYA, THEODORA, YARA } from '../../seed/weather-class';
import type { StoredFeedback } from './records';

/**
 * Fields that makeItems does not pick out by name, such as kind, choices and the range, end up as
 * JSON in the presentation of the item. Whatever is added here without being picked out there goes
 * into that JSON too.
 */
export interface ItemPlan extends FeedbackPresentation {
  typ: FeedbackItemType;
  /**
   * A condition takes the first item with a matching name, so a question on which others depend
   * needs a name of its own within the plan.
   */
  name?: string;
  label?: string;
  /** HTML of a label. "@@files@@/pond.svg" is a picture. */
  text?: string;
  required?: true;
  /** Asked only after that answer to the question of that name. */
  after?: readonly [name: string, answer: string];
}

/** The answers in the order of the questions. */
export type GivenPlan = readonly FeedbackAnswers[number][];

/**
 * Settings given here replace the defaults in addFeedback. The four fields left out are derived
 * there: the instance from the new lesson, the times from opens and closes, the items from their
 * plans.
 */
export interface FeedbackPlan extends Partial<Omit<StoredFeedback, 'instance' | 'items' | 'timeopen' | 'timeclose'>> {
  section: string;
  name: string;
  about: string;
  groupmode?: 1 | 2;
  /** Days from now. */
  opens?: number;
  /**
   * Left out, it becomes 0, which isOpen takes as no end. With -2 the form closed two days ago.
   */
  closes?: number;
  items: readonly ItemPlan[];
  /** Who answered what. Nobody, for answers from a time when names were not asked for. */
  given: readonly (readonly [userid: number | undefined, answers: GivenPlan])[];
  /** Who has begun. */
  begun?: readonly (readonly [userid: number, page: number, answers: GivenPlan])[];
}

const BREAK: ItemPlan = { typ: 'pagebreak' };
/**
 * The question and the condition on it share this text, because the seed finds the question by
 * comparing the whole name.
 */
const ALONE = 'Have you been at the pond outside lessons?';
/**
 * Offered as the choices and used by readWeather as the length at which it wraps, so the computed
 * answers stay within the choices.
 */
const SKIES = ['Clear', 'A few clouds', 'Grey', 'Rain', 'Fog'];
/**
 * They take turns by the morning: 27 % 9 is 0, so morning 27 falls to the first of them again.
 */
const WATCH = [NOAH, AMINA, OSKAR, PRIYA, YARA, FINN, MEI, ELIF, THEODORA];
const REMARKS = ['', 'Frost on the bench.', '', 'The wind turned twice.', '', '', 'A double rainbow!'];

/** What somebody wrote down on that morning. */
function readWeather(morning: number): GivenPlan {
  const remark = REMARKS[morning % REMARKS.length];
  // Morning 8 gives 4 + 56 % 13 = 8 degrees and sky 1 + 24 % 5 = 5, the fog, with the remark about
  // the frost. Degrees stay within 4 to 16, and the sky within 1 to 5 because choices count from
  // 1.
  return [4 + ((morning * 7) % 13), 1 + ((morning * 3) % SKIES.length), remark];
}

/**
 * The place in this list decides the item ids: the third plan gets 201 and 202. A plan inserted
 * further up shifts the ids of those below, and one with more than a hundred items would run into
 * the ids of the next.
 */
export const PLANS: readonly FeedbackPlan[] = [
  {
    section: 'Summer: the crowded pond',
    name: 'Half a year at the pond',
    about: '<p>Three short pages. You can stop after each one and go on later.</p>',
    groupmode: 2,
    isPublished: true,
    page_after_submit:
      '<p>Thank you! We plan the second half of the year with your answers on <strong>Monday</strong>.</p>',
    items: [
      {
        typ: 'label',
        text: '<p>Think of the last three months. This is the pond, in case you need it:</p><p><img src="@@files@@/pond.svg" alt="A map of the pond, with the reeds on the left and the deep end on the right" /></p>',
      },
      { typ: 'multichoice', name: ALONE, kind: 'r', choices: ['Yes', 'No'], required: true },
      {
        typ: 'numeric',
        name: 'How many Thursdays were you there?',
        label: 'There were twelve.',
        rangefrom: 0,
        rangeto: 12,
        required: true,
      },
      {
        typ: 'multichoice',
        name: 'What did you see with your own eyes?',
        kind: 'c',
        choices: ['Frogspawn', 'A newt', 'The heron', 'A grass snake'],
      },
      BREAK,
      { typ: 'textfield', name: 'Where did you go then?', maxlength: 40, required: true, after: [ALONE, '1'] },
      {
        typ: 'multichoice',
        name: 'Where should we look next?',
        kind: 'd',
        choices: ['The reeds', 'The footbridge', 'The deep end'],
        required: true,
      },
      BREAK,
      { typ: 'textarea', name: 'What should stay as it is?', required: true },
      { typ: 'textarea', name: 'And what should change?' },
    ],
    given: [
      [SAMIR, [1, 11, [1, 3], 'Under the willow', 3, 'Football after the samples.', 'More nets. Mine has a hole.']],
      [CHLOE, [2, 8, [], '', 1, 'The tea.', '']],
    ],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'The letter box',
    about: '<p>Say what you like. Nobody learns who wrote it.</p>',
    isanonymous: true,
    items: [
      {
        typ: 'multichoice',
        name: 'How do you feel in this class?',
        kind: 'r',
        choices: ['Very well', 'Well', 'It depends', 'Not well'],
        required: true,
      },
      { typ: 'textarea', name: 'Anything we should know?' },
    ],
    given: [
      [SAMIR, [1, '']],
      [CHLOE, [3, 'It is loud at the back.']],
    ],
  },
  {
    section: 'This month',
    name: 'A guest for the reading club',
    about: '<p>Whom shall we invite? Friends and parents may answer, too, so please show that you are a person.</p>',
    siteaftersubmit: '@@site@@/user/index.php?id=4',
    items: [
      { typ: 'textfield', name: 'Our guest', maxlength: 60, required: true },
      { typ: 'captcha', name: 'Are you a person?', required: true },
    ],
    given: [[CHLOE, ['Whoever wrote the one with the lighthouse']]],
  },
  {
    section: 'Twelve knots',
    name: 'Was the rope long enough?',
    about: '<p>Two questions about the lesson in the yard.</p>',
    opens: -9,
    closes: -2,
    items: [
      {
        typ: 'multichoice',
        name: 'Was it?',
        kind: 'r',
        choices: ['Yes', 'No'],
        required: true,
      },
    ],
    given: [[SAMIR, [2]]],
    begun: [[LENA, 0, [1]]],
  },
  {
    section: 'Looking up',
    name: 'The morning watch',
    about:
      '<p>Who has the watch reads the thermometer at eight and answers here. In the first weeks we left out the names.</p>',
    groupmode: 2,
    isRepeated: true,
    isPublished: true,
    items: [
      { typ: 'numeric', name: 'Degrees in the shade', rangefrom: -30, rangeto: 45, required: true },
      { typ: 'multichoice', name: 'The sky', kind: 'd', choices: SKIES, required: true },
      { typ: 'textarea', name: 'Anything else?' },
    ],
    given: Array.from({ length: 70 }, (_, morning) => [
      morning < 25 ? undefined : WATCH[morning % WATCH.length],
      readWeather(morning),
    ]),
  },
];
