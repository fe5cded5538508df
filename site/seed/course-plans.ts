/*
 * Describes the regular courses of the school, the tree of categories and the numbers of the
 * people in them, as plain data without ids or dates. The School class reads the plans from top to
 * bottom and makes records of them, so places in these lists become ids. Things refer to each
 * other by name: a course to its category, a category to its parent, a lesson to the one that must
 * come before it. Times are relative to the start of the site, so the school is in the middle of
 * its year whenever it starts.
 */
import { FIELD_GUIDE } from './field-guide';
import type { CoursePlan } from './plan';

/**
 * Ids of accounts, which seedAccounts gives by place in its list of people, starting at 1. Nothing
 * checks that the two agree: if somebody is put before Lena there, LENA still says 3 and her
 * courses, groups and comments go to another person. New people therefore belong behind those who
 * are named here.
 */
export const [MARTA, DANIEL, LENA, SAMIR, CHLOE] = [1, 2, 3, 4, 5];
/**
 * Not 6, because the list of people has two between Chloe and her: Tom, who is deleted, has 6, and
 * Aiko, who is not confirmed, has 7. She teaches all the clubs.
 */
export const INES = 8;

/** Name and description; those below another name the one above them. */
export const CATEGORIES: readonly [name: string, description: string, parent?: string][] = [
  ['Sciences', '<p>Everything that can be measured, grown or mixed.</p>'],
  ['Life sciences', '<p>Plants, animals, and the water between them.</p>', 'Sciences'],
  ['Languages and history', '<p>What people said, wrote and built.</p>'],
  ['After school', '<p>Clubs, teams and bands. Come once to try, and stay if you like it.</p>'],
  ['Outdoors', '<p>Rain is no excuse, thunder is.</p>', 'After school'],
  ['On the water', '<p>For everybody who can swim 200 metres.</p>', 'Outdoors'],
];

/**
 * Units differ by field: from, to and opens count weeks, due counts days, and negative numbers lie
 * in the past. Biology began 12 weeks ago, its water sample was due yesterday, and its autumn
 * topic opens in 6 weeks. Without to a course has no end. A lesson named in after has to stand
 * earlier in the same course, or the condition is dropped without an error. The order matters too:
 * the front page is course 1, so biology is 2 and mathematics 3, and the field guide links to
 * mathematics by that number. New courses go to the end.
 */
export const COURSES: readonly CoursePlan[] = [
  {
    fullname: 'Biology: Life in the pond',
    summary:
      '<p>We follow one pond through the seasons: who lives there, who eats whom, and what the water tells us.</p>',
    category: 'Life sciences',
    cover: ['pond', '#bfe3e0'],
    from: -12,
    to: 12,
    teacher: MARTA,
    learners: [LENA, SAMIR, CHLOE],
    groups: { 'North bank': [LENA, CHLOE], 'South bank': [SAMIR] },
    topics: [
      {
        name: 'Welcome',
        about: '<p>Bring boots on Thursdays. We go out in any weather but thunder.</p>',
        lessons: [
          {
            type: 'forum',
            name: 'Pond diary',
            about: '<p>Post what you saw at the pond this week. A photo is welcome.</p>',
            groupmode: 2,
          },
          {
            type: 'page',
            name: 'How to take a water sample',
            about: '<p>A clean jar, a steady hand, and a label with the date.</p>',
            tracking: 2,
            due: -1,
            picture: 'pond',
            text: `<h3>What you need</h3>
              <ul><li>a clean glass jar with a lid</li><li>a pencil and a label</li><li>a stick of two metres</li></ul>
              <p><img src="picture.svg" alt="The pond, with reeds on the left and water lilies on the right" /></p>
              <h3>How it is done</h3>
              <ol><li>Stand where the bank is firm.</li><li>Hold the jar upside down under water, then turn it slowly.</li>
              <li>Close the lid while the jar is still in the water.</li><li>Write the date, the time and the place on the label.</li></ol>
              <p>Keep the jar in the shade and bring it to the lab within the hour. Cold water holds more air, so a warm jar
              tells you less about the pond than about the sun.</p>`,
          },
          {
            type: 'assign',
            name: 'Draw a food web',
            about: '<p>At least eight living things from our pond, joined by arrows.</p>',
            tracking: 2,
            due: 5,
            after: 'How to take a water sample',
          },
        ],
      },
      {
        name: 'Spring: first signs',
        about: '<p>Frogspawn, catkins and the first warm day.</p>',
        lessons: [
          {
            type: 'page',
            name: 'Frogs, toads and newts',
            about: '<p>Three cousins, and how to tell their eggs apart.</p>',
            tracking: 1,
            text: `<p>Look at the eggs first. They are easier to find than the animals, and they do not jump.</p>
              <table><thead><tr><th>Animal</th><th>Eggs</th><th>Where</th></tr></thead><tbody>
              <tr><td>Common frog</td><td>a clump, like a handful of glass beads</td><td>near the surface, in the sun</td></tr>
              <tr><td>Common toad</td><td>a double string, up to two metres long</td><td>wound around plants</td></tr>
              <tr><td>Smooth newt</td><td>one by one, each folded into a leaf</td><td>under water plants</td></tr></tbody></table>`,
          },
          {
            type: 'quiz',
            name: 'Whose eggs are these?',
            about: '<p>Three pages. You can start here and go on in the bus.</p>',
            tracking: 2,
            due: 12,
          },
          { type: 'url', name: 'The county’s frog count', about: '<p>Send in what you found.</p>' },
        ],
      },
      {
        name: 'Summer: the crowded pond',
        lessons: [
          {
            type: 'book',
            name: 'Who eats whom',
            about: '<p>From algae to heron, in five chapters.</p>',
            tracking: 1,
            due: 40,
          },
          { type: 'data', name: 'Our finds', about: '<p>One entry for each living thing, with a picture.</p>' },
          { type: 'chat', name: 'Ask the ranger', about: '<p>Once a week, Mr Reed answers whatever you ask.</p>' },
          {
            type: 'label',
            name: 'Reminder',
            about: '<p><strong>Do not take animals home.</strong> Look, draw, and put them back.</p>',
          },
          FIELD_GUIDE,
        ],
      },
      {
        name: 'Autumn: falling leaves',
        opens: 6,
        about: '<p>What a leaf becomes at the bottom of a pond.</p>',
        lessons: [{ type: 'page', name: 'The leaf that fed a hundred', text: '<p>It begins with a fungus.</p>' }],
      },
      {
        name: 'Ideas for next year',
        hidden: true,
        lessons: [{ type: 'wiki', name: 'Plans for the new pond' }],
      },
    ],
  },
  {
    fullname: 'Mathematics: Right triangles',
    summary: '<p>From the rope with twelve knots to the height of the school tower, without climbing it.</p>',
    category: 'Sciences',
    cover: ['triangles', '#2766ad'],
    from: -6,
    to: 6,
    teacher: DANIEL,
    learners: [LENA, SAMIR],
    topics: [
      {
        name: 'Twelve knots',
        lessons: [
          {
            type: 'quiz',
            name: 'Warm-up: squares and roots',
            about: '<p>Four short questions. Check each answer at once, and try again as often as you like.</p>',
          },
          {
            type: 'assign',
            name: 'How high is the tower?',
            about: '<p>Measure a shadow, an angle and your own height. Show your working.</p>',
            tracking: 2,
            due: 3,
          },
        ],
      },
    ],
  },
  {
    fullname: 'English: Reading club',
    summary: '<p>One book a month, chosen by vote. Tea is provided.</p>',
    category: 'Languages and history',
    cover: ['books', '#f0d9b5'],
    from: -20,
    teacher: MARTA,
    learners: [LENA, CHLOE],
    topics: [
      {
        name: 'This month',
        lessons: [
          {
            type: 'page',
            name: 'How we talk about books',
            tracking: 1,
            due: 20,
            text: '<p>Say what you liked, then what you did not, then what you would ask the writer. Nobody has to finish a book.</p>',
          },
        ],
      },
    ],
  },
  {
    fullname: 'History: Castles and towns',
    summary: '<p>Why were walls built, who paid for them, and who lived behind them?</p>',
    category: 'Languages and history',
    cover: ['castle', '#a9cfe8'],
    from: -30,
    to: -4,
    teacher: DANIEL,
    learners: [SAMIR, CHLOE],
    topics: [
      {
        name: 'Behind the walls',
        lessons: [
          {
            type: 'book',
            name: 'A day in a castle',
            about: '<p>From the first bell to the last candle, in three chapters.</p>',
          },
        ],
      },
    ],
  },
  {
    fullname: 'Chemistry: Acids in the kitchen',
    summary: '<p>Lemon, vinegar, baking soda and red cabbage. Bring an apron.</p>',
    category: 'Sciences',
    cover: ['flask', '#3d405b'],
    from: 3,
    to: 15,
    teacher: MARTA,
    learners: [SAMIR],
    ways: [{ type: 'self', name: 'Come in by yourself', password: 'cabbage' }],
    topics: [
      {
        name: 'Before we start',
        lessons: [
          {
            type: 'resource',
            name: 'Safety in the lab',
            about: '<p>One page. Please read it before the first lesson.</p>',
          },
        ],
      },
    ],
  },
  {
    fullname: 'Art: One page a week',
    summary: '<p>A short text on one picture, new every Monday.</p>',
    category: 'Languages and history',
    cover: ['paint', '#d9e2ec'],
    format: 'singleactivity',
    from: -10,
    teacher: DANIEL,
    learners: [LENA],
    topics: [
      {
        name: 'The page',
        lessons: [
          {
            type: 'page',
            name: 'This week: a palette',
            tracking: 2,
            picture: 'paint',
            text: '<p><img src="picture.svg" alt="A palette with five colours" /></p><p>Which colour was used most, and how can you tell?</p>',
          },
        ],
      },
    ],
  },
];
