/*
 * Holds the forums, discussions and answers that a new school is filled with, as plain data.
 * `seedForums` walks through `FORUMS` in order and turns each plan into a forum, each talk into a
 * discussion with a first post, and each nested answer into a further post. Times are given as
 * hours before the school's present, so the content keeps its age whenever the seed runs. The
 * plans are stored without asking the rights that hold for visitors, so whoever edits them must
 * keep them plausible.
 */
import { CHLOE, DANIEL, INES, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import type { Motif } from '../../seed/pictures';
import type { StoredForum } from './records';

/** Who wrote it, how many hours ago, and the text; then what others answered. */
export type Answer = readonly [userid: number, hoursAgo: number, text: string, answers?: readonly Answer[]];

/**
 * One discussion together with its first post. Subject, author, age and text go to the post, while
 * group, pin and lock go to the discussion. The subscribers are not named here: `concerned` works
 * them out from the group, and takes the teachers of the course in as well.
 */
export interface Talk {
  /**
   * Written once for the whole discussion, because answers carry no subject of their own. All four
   * answers to "Four newts under the footbridge" are stored as "Re: Four newts under the
   * footbridge", even the one three levels down.
   */
  subject: string;
  /**
   * Id of the account that writes the first post. It must exist among the accounts of the site,
   * since `authorOf` in the posts module looks it up without a fallback. Writing does not
   * subscribe anybody: an author who is not enrolled in the course gets no news of answers.
   */
  by: number;
  /**
   * Age of the first post, where fractions are allowed: 2.5 hours become 9000 seconds. The age
   * also decides who has read the post. Above five hours it is everybody with an enrolment, from
   * five hours down only the author. As the plans stand, only the discussion about the four newts
   * is that young, so it alone starts with unread posts. An answer should be younger than what it
   * answers, and nothing checks that.
   */
  hoursAgo: number;
  /**
   * HTML, stored as the message of the first post without any change. Tables, lists and quotes
   * therefore need their full markup here, and plain sentences their paragraph.
   */
  text: string;
  /** Missing: for everybody. */
  group?: string;
  /**
   * Only `true` can be written. Leaving it out is the one way to say no, and `addTalk` then stores
   * false.
   */
  pinned?: true;
  /**
   * Closes the discussion for visitors, teachers included, because `mayAnswer` looks at the lock
   * first. Answers in the plan are stored all the same: "Who lost a boot?" is locked and still
   * gets its two answers, so `numreplies` is 2 while `canreply` is false for everyone.
   */
  locked?: true;
  /** Names of files, each with its drawing. */
  pictures?: Readonly<Record<string, Motif>>;
  /**
   * Answers to the first post, each of which can hold answers of its own. They are stored depth
   * first, so ids follow the nesting and not the time. In the second talk of the pond diary the
   * posts get the ids 4 to 8: Chloe's first post is 4, Lena's answer 5, Chloe's reply 6, Marta's
   * 7, and only then Samir's 8, although Samir wrote an hour before Marta.
   */
  answers?: readonly Answer[];
}

/**
 * One forum and all that is said in it. Left out, `type` becomes "general" and `istracked` becomes
 * true. The limits for attachments cannot be chosen here, as `seedForums` gives each forum the
 * same ones: three files of at most 5 MB each. With `section` a lesson is added to the course,
 * without it an existing lesson is looked up.
 */
export interface ForumPlan extends Partial<Pick<StoredForum, 'type' | 'istracked'>> {
  /** Name of the section; missing where the course has the forum already. */
  section?: string;
  /**
   * Has two uses. With a section it names the new lesson; without one it is the key by which
   * `findLesson` gets the existing lesson, so it must then match the name in the course plan.
   * Renaming "Pond diary" or "School news" here alone would break that tie.
   */
  name: string;
  /**
   * HTML for the description of the new lesson. It is handed to `addLesson` only, so it has no
   * effect in a plan without a section.
   */
  about?: string;
  /**
   * With 1, learners read only the discussions of their own groups and those for everybody. With
   * 0, 2 or none at all, they read every discussion. Both 1 and 2 keep learners from starting one
   * for everybody. Like `about`, it counts only together with a section; an existing lesson keeps
   * the mode it has.
   */
  groupmode?: 0 | 1 | 2;
  /**
   * Stored in this order, which need not follow the age: a pinned talk can stand first and be the
   * oldest. A `single` forum should have exactly one talk here, since `mayStart` lets nobody begin
   * another, and describing the forum's content starts from a discussion.
   */
  talks: readonly Talk[];
}

/**
 * The names have to equal those of the groups in the school's records, because `addTalk` finds a
 * group by its name. With a name that fits none, the talk would silently be for everybody, and
 * learners of the other bank could read it in separate mode. The constants keep the spelling in
 * one place for all the talks below.
 */
const [NORTH, SOUTH] = ['North bank', 'South bank'];

/**
 * The order fixes the ids, because discussions and posts are counted across all forums. The pond
 * diary has 25 talks with the ids 1 to 25, so the field notes begin at 26, the tea forum at 38,
 * the knots are 50, and the school news are 51 and 52. A talk put in between moves all later ids,
 * along with any link or test that names them. A new talk or forum at the very end leaves the
 * others as they are.
 */
export const FORUMS: readonly ForumPlan[] = [
  {
    name: 'Pond diary',
    talks: [
      {
        subject: 'How to write in our diary',
        by: MARTA,
        hoursAgo: 1900,
        pinned: true,
        text: '<p>Write <strong>when</strong>, <strong>where</strong> and <strong>what</strong>. A drawing counts as much as a photo. What you do not know yet, ask here.</p>',
        pictures: { 'our-pond.svg': 'pond' },
        answers: [
          [
            SAMIR,
            1890,
            '<p>Does “a duck was angry with me” count?</p>',
            [[MARTA, 1889, '<p>If you say when and where: yes.</p>']],
          ],
        ],
      },
      {
        subject: 'Four newts under the footbridge',
        by: CHLOE,
        hoursAgo: 4,
        group: NORTH,
        text: '<p>This morning at 7:40. All of them sat on the same stone, and one had eggs on a leaf beside it.</p>',
        pictures: { 'the-stone.svg': 'pond', 'my-drawing.svg': 'paint' },
        answers: [
          [
            LENA,
            3,
            '<p>Were they smooth newts? I can bring the field guide on Thursday.</p>',
            [
              [
                CHLOE,
                2.5,
                '<p>I think so. Spots on the belly, and no warts.</p>',
                [[MARTA, 1, '<p>Then they are. Well seen, both of you!</p>']],
              ],
            ],
          ],
          [SAMIR, 2, '<p>We have none on our side. It is not fair.</p>'],
        ],
      },
      {
        subject: 'The heron is back',
        by: SAMIR,
        hoursAgo: 26,
        group: SOUTH,
        text: '<p>It stood in the reeds for twenty minutes and did nothing. Then it had a fish. I did not even see it move.</p>',
        answers: [
          [LENA, 25, '<p>From our side it looked like a stick with a beak.</p>'],
          [
            MARTA,
            22,
            '<p>Count how many steps it takes in ten minutes. You will be surprised.</p>',
            [[SAMIR, 20, '<p>Three!</p>']],
          ],
        ],
      },
      {
        subject: 'Why is the water brown today?',
        by: LENA,
        hoursAgo: 50,
        group: NORTH,
        text: '<p>On Tuesday I could see the bottom, today I could not see my own hand. It rained all night.</p>',
        answers: [
          [
            MARTA,
            48,
            '<p>Fill a jar and let it stand until tomorrow. What lies at the bottom then is your answer.</p>',
          ],
        ],
      },
      {
        subject: 'Water temperature, week 12',
        by: SAMIR,
        hoursAgo: 75,
        group: SOUTH,
        text: '<table><thead><tr><th>Place</th><th>Depth</th><th>°C</th></tr></thead><tbody><tr><td>Reeds</td><td>10 cm</td><td>11.5</td></tr><tr><td>Footbridge</td><td>50 cm</td><td>9.0</td></tr><tr><td>Deep end</td><td>2 m</td><td>6.5</td></tr></tbody></table>',
      },
      {
        subject: 'First swallow!',
        by: CHLOE,
        hoursAgo: 98,
        group: NORTH,
        text: '<p>Over the boat house, at 16:15. Just one. My grandmother says one is not enough.</p>',
        answers: [[LENA, 97, '<p>I saw one, too. So there are two, or it was the same.</p>']],
      },
      {
        subject: 'Who lost a boot?',
        by: MARTA,
        hoursAgo: 120,
        locked: true,
        text: '<p>Left foot, size 38, full of water and two snails. The snails are fine.</p>',
        answers: [
          [SAMIR, 119, '<p>Mine. Sorry. I walked home on one leg.</p>'],
          [MARTA, 118, '<p>It waits for you in the lab. This is settled, so I close it here.</p>'],
        ],
      },
      {
        subject: 'Something ate the frogspawn',
        by: LENA,
        hoursAgo: 146,
        group: NORTH,
        text: '<p>Half of the clump near the willow is gone. There are no footprints.</p>',
        answers: [[CHLOE, 140, '<p>Ducks?</p>', [[LENA, 139, '<p>Ducks would be the nicest answer.</p>']]]],
      },
      {
        subject: 'A beetle that rows',
        by: SAMIR,
        hoursAgo: 170,
        group: SOUTH,
        text: '<p>It lies on its back and rows with two long legs. When I came near, it dived with a silver bubble.</p>',
        answers: [[MARTA, 168, '<p>That is a backswimmer, and no beetle at all. Do not pick it up: it bites.</p>']],
      },
      {
        subject: 'Sounds at dusk',
        by: CHLOE,
        hoursAgo: 194,
        group: NORTH,
        text: '<p>I sat on the bank from eight to nine and wrote down all I heard: frogs, a train, frogs, a dog, frogs.</p>',
      },
      {
        subject: 'How deep is the deep end?',
        by: SAMIR,
        hoursAgo: 220,
        group: SOUTH,
        text: '<p>Our rope had a knot at two metres, and it went under.</p>',
        answers: [
          [
            DANIEL,
            215,
            '<p>Bring the rope to mathematics. With a second knot and the angle you can work it out from the bridge.</p>',
          ],
        ],
      },
      {
        subject: 'Moss or algae?',
        by: LENA,
        hoursAgo: 243,
        group: NORTH,
        text: '<p>It is green, soft and on every stone. If I rub it, it smells of cucumber.</p>',
      },
      {
        subject: 'Ice at the edge',
        by: CHLOE,
        hoursAgo: 290,
        group: NORTH,
        text: '<p>As thin as a window, and gone by ten. Under it an air bubble went for a walk.</p>',
      },
      {
        subject: 'The missing measuring stick',
        by: MARTA,
        hoursAgo: 315,
        text: '<p>It has stood there for eleven years. Who has seen it since Friday?</p>',
        answers: [[CHLOE, 314, '<p>It floats near the island.</p>']],
      },
      {
        subject: 'Snails have a favourite side',
        by: SAMIR,
        hoursAgo: 340,
        group: SOUTH,
        text: '<p>14 snails on the shady side of the post, 2 on the sunny one. I counted on three days.</p>',
      },
      {
        subject: 'Can fish hear us?',
        by: LENA,
        hoursAgo: 388,
        group: NORTH,
        text: '<p>When Samir sings, they go away. That is not a proof yet.</p>',
        answers: [[SAMIR, 387, '<p>It is an insult, though.</p>']],
      },
      {
        subject: 'Catkins on the alder',
        by: CHLOE,
        hoursAgo: 412,
        group: NORTH,
        text: '<p>If you touch them, you are yellow for the rest of the day.</p>',
      },
      {
        subject: 'A ring in the mud',
        by: SAMIR,
        hoursAgo: 436,
        group: SOUTH,
        text: '<p>Perfectly round, as wide as a plate, with a small hill in the middle.</p>',
      },
      {
        subject: 'Rain gauge, February',
        by: LENA,
        hoursAgo: 484,
        group: NORTH,
        text: '<p>31 mm in one week. The bottle is full, and so are my shoes.</p>',
      },
      {
        subject: 'Where do frogs go in winter?',
        by: CHLOE,
        hoursAgo: 508,
        group: NORTH,
        text: '<p>I looked under everything that can be lifted.</p>',
        answers: [
          [
            MARTA,
            500,
            '<p>Some sleep in the mud at the bottom, and breathe through their skin. Please put everything back.</p>',
          ],
        ],
      },
      {
        subject: 'The oldest tree',
        by: SAMIR,
        hoursAgo: 532,
        group: SOUTH,
        text: '<p>The willow is 3.40 metres around. It takes two of us and a bit.</p>',
      },
      {
        subject: 'Footprints in the snow',
        by: LENA,
        hoursAgo: 580,
        group: NORTH,
        text: '<p>Two long ones in front, two small ones behind. It came from the gate and went in a circle.</p>',
      },
      { subject: 'Fog', by: CHLOE, hoursAgo: 604, group: NORTH, text: '<p>There was no pond today.</p>' },
      {
        subject: 'My place for this year',
        by: SAMIR,
        hoursAgo: 652,
        group: SOUTH,
        text: '<p>Third post from the left. I will draw it every month.</p>',
      },
      {
        subject: 'My place, too',
        by: LENA,
        hoursAgo: 676,
        group: NORTH,
        text: '<p>The flat stone beside the willow. It has room for two.</p>',
      },
    ],
  },
  {
    section: 'Spring: first signs',
    name: 'Field notes of our groups',
    about: '<p>Each bank plans its own walk here. The other one reads it at the end of term.</p>',
    groupmode: 1,
    talks: [
      {
        subject: 'Dates that hold for all of us',
        by: MARTA,
        hoursAgo: 300,
        pinned: true,
        text: '<p>Walks are on Thursdays. Notes are due on the Sunday after.</p>',
      },
      {
        subject: 'Who brings the nets?',
        by: LENA,
        hoursAgo: 30,
        group: NORTH,
        text: '<p>I have two. One has a hole as large as a frog.</p>',
        answers: [[CHLOE, 29, '<p>I can sew it.</p>']],
      },
      {
        subject: 'Who counts, who writes?',
        by: SAMIR,
        hoursAgo: 33,
        group: SOUTH,
        text: '<p>There is only me. I count, and I write.</p>',
        answers: [[MARTA, 31, '<p>I will hold the pencil.</p>']],
      },
      {
        subject: 'List for the rucksack',
        by: CHLOE,
        hoursAgo: 54,
        group: NORTH,
        text: '<ul><li>jars</li><li>labels</li><li>dry socks</li></ul>',
      },
      {
        subject: 'A better map',
        by: SAMIR,
        hoursAgo: 60,
        group: SOUTH,
        text: '<p>The old one shows a bridge that fell down in 1987.</p>',
      },
      {
        subject: 'If it rains',
        by: LENA,
        hoursAgo: 78,
        group: NORTH,
        text: '<p>Then we go anyway, and look at worms.</p>',
      },
      {
        subject: 'Names for our jars',
        by: CHLOE,
        hoursAgo: 102,
        group: NORTH,
        text: '<p>Numbers are boring. I suggest planets.</p>',
      },
      {
        subject: 'Early or late?',
        by: SAMIR,
        hoursAgo: 108,
        group: SOUTH,
        text: '<p>Before school there are more birds. After school there is more of me.</p>',
      },
      {
        subject: 'What we forgot last time',
        by: LENA,
        hoursAgo: 126,
        group: NORTH,
        text: '<p>The pencil sharpener. And Chloe’s sandwich.</p>',
      },
      {
        subject: 'The gate is locked',
        by: SAMIR,
        hoursAgo: 150,
        group: SOUTH,
        text: '<p>Can we get a key for Thursday?</p>',
        answers: [[MARTA, 149, '<p>It hangs in the lab, behind the skeleton.</p>']],
      },
      {
        subject: 'Two lenses for six eyes',
        by: CHLOE,
        hoursAgo: 174,
        group: NORTH,
        text: '<p>We take turns, five minutes each.</p>',
      },
      {
        subject: 'Where we begin',
        by: LENA,
        hoursAgo: 198,
        group: NORTH,
        text: '<p>At the willow, then along the reeds.</p>',
      },
    ],
  },
  {
    section: 'This month',
    name: 'Tea and chapters',
    about: '<p>What you would say with a cup in your hand. No spoilers in the subject, please.</p>',
    talks: [
      {
        subject: 'The lighthouse: who is the third man?',
        by: CHLOE,
        hoursAgo: 9,
        text: '<p>On page 40 there are two beds, on page 60 three cups.</p>',
        answers: [
          [
            LENA,
            8,
            '<p>I went back and counted the spoons. There are three, too!</p>',
            [[MARTA, 6, '<p>Keep counting. That is how this writer wants to be read.</p>']],
          ],
        ],
      },
      {
        subject: 'A sentence that I read twice',
        by: LENA,
        hoursAgo: 32,
        text: '<blockquote>The sea was there before the door, and it would be there after.</blockquote><p>What does the door do there?</p>',
      },
      {
        subject: 'Books under 150 pages',
        by: MARTA,
        hoursAgo: 57,
        text: '<p>For those who have a busy month: tell us about a short one.</p>',
        answers: [[CHLOE, 50, '<p>“A cat for the captain”. 92 pages, and I cried on 91.</p>']],
      },
      {
        subject: 'Can I read the end first?',
        by: CHLOE,
        hoursAgo: 81,
        text: '<p>I always do. My brother says it is a crime.</p>',
      },
      { subject: 'Best first line', by: LENA, hoursAgo: 105, text: '<p>Mine: “Nobody had told the goat.”</p>' },
      {
        subject: 'A map of the salt road',
        by: CHLOE,
        hoursAgo: 129,
        text: '<p>I drew one while reading. Two towns are on the wrong side of the river now.</p>',
        pictures: { 'salt-road.svg': 'books' },
      },
      { subject: 'Reading aloud', by: MARTA, hoursAgo: 153, text: '<p>Who reads the first page next time?</p>' },
      {
        subject: 'Words I had to look up',
        by: LENA,
        hoursAgo: 177,
        text: '<p>Gunwale, bight, and lee. It is all about ships.</p>',
      },
      { subject: 'Is a comic a book?', by: CHLOE, hoursAgo: 201, text: '<p>It has pages, and I read them.</p>' },
      {
        subject: 'The film was longer',
        by: LENA,
        hoursAgo: 225,
        text: '<p>How do you make three hours of 90 pages?</p>',
      },
      {
        subject: 'Somebody wrote in the library’s copy',
        by: CHLOE,
        hoursAgo: 249,
        text: '<p>In pencil, on page 12: “Do not trust her.” I trust nobody now.</p>',
      },
      {
        subject: 'Which tea?',
        by: MARTA,
        hoursAgo: 273,
        text: '<p>Last month it was mint. Some of you made a face.</p>',
      },
    ],
  },
  {
    section: 'Twelve knots',
    name: 'Why exactly twelve?',
    about: '<p>One question, and room for every answer.</p>',
    type: 'single',
    istracked: false,
    talks: [
      {
        subject: 'Why exactly twelve?',
        by: DANIEL,
        hoursAgo: 200,
        text: '<p>The rope has twelve knots, and with it you lay a right angle. Would it work with eleven? With thirty?</p>',
        answers: [
          [
            LENA,
            190,
            '<p>3 + 4 + 5 = 12. So it has to be 12.</p>',
            [[DANIEL, 180, '<p>For 3, 4 and 5 it does. Are there other threes like these?</p>']],
          ],
          [SAMIR, 170, '<p>Thirty works: 5, 12 and 13. I tried it in the yard.</p>'],
        ],
      },
    ],
  },
  {
    name: 'School news',
    type: 'news',
    talks: [
      {
        subject: 'The clubs begin again',
        by: INES,
        hoursAgo: 30,
        text: '<p>There are 24 of them this time, and most take anybody who comes. Look around under “Categories”, and join the ones you like.</p>',
      },
      {
        subject: 'The library stays open longer',
        by: MARTA,
        hoursAgo: 120,
        text: '<p>From Monday on you can read until half past five. Please leave the tea in the hall.</p>',
      },
    ],
  },
];
