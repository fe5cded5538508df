/*
 * Supplies plan data for four workshops in one course section: the first still takes submissions,
 * the other three are being assessed. People stand in as the constants imported from the course
 * plans, and an assessment finds its work through the author in "of", not through an id, so an
 * author should have one work at most in a workshop. Texts pass through write, which makes each a
 * paragraph, and drawings through drawPdf, both while the array is being built. The plans differ
 * in their forms: comments, points mixed with a choice, and a rubric, and their answers take a
 * different shape for each.
 */
import { CHLOE, LENA, MARTA, SAMIR } from '../../../seed/course-plans';
import { drawPdf } from '../../../seed/pdf';
import { ASSESSMENT, SUBMISSION } from '../records';
import { type WorkshopPlan, write } from './plan';

/**
 * All four plans name their section by this title and not by an id, so the constant keeps the
 * spelling the same in each. The plans in workshops.ts spell out the same title for their own pond
 * workshops, so a new wording has to be carried over there too.
 */
const POND = 'Summer: the crowded pond';

/**
 * Answers match criteria by position, so inserting or moving a criterion shifts what the answers
 * below it mean. For the square metre pond, Lena gives Half a barrel [8], [4] and [1]: 8 of 10
 * points for a criterion of weight 2, 4 of 5 points, and then a place in the list, which counted
 * from 0 is "With a few changes". Under "comments" an answer is a plain string. An entry with only
 * "of" and "by" names who assesses whom and carries no answers. Marta has no work in that
 * workshop, yet assesses one, with weight 2.
 */
export const POND_WORKSHOPS: readonly WorkshopPlan[] = [
  {
    section: POND,
    name: 'A poem for the pond',
    about: '<p>Write a poem about something that lives in our pond. Then read what the others wrote.</p>',
    phase: SUBMISSION,
    instructauthors: `<p>Eight lines are enough. It does not have to rhyme, but somebody in it should be <strong>wet</strong>.
      </p><p>A drawing may go with it.</p>`,
    instructreviewers: '<p>Read it aloud once. Then say which line you will remember.</p>',
    nattachments: 2,
    submissionfiletypes: '.pdf,.txt,.png,.jpg',
    criteria: [
      { description: '<p>Is somebody in it wet?</p>', points: 10 },
      { description: '<p>Is there a line that you will remember?</p>', points: 10 },
    ],
    work: [
      {
        ...write(CHLOE, 1, 'The heron waits', 'He stands on one leg.<br />The other one is for later.'),
        files: { 'Heron.pdf': drawPdf('The heron waits', 'One leg. One fish. One second.') },
      },
    ],
  },
  {
    section: POND,
    name: 'Describe it, and let others draw it',
    about: '<p>Describe an animal so well that somebody else can draw it without knowing its name.</p>',
    phase: ASSESSMENT,
    strategy: 'comments',
    instructauthors: '<p>No names! Begin with the legs.</p>',
    instructreviewers: '<p>Draw what you read. Then say what you were missing.</p>',
    criteria: [
      { description: '<p>What could you draw at once?</p>' },
      { description: '<p>What were you missing?</p>' },
    ],
    work: [
      write(LENA, 6, 'Six legs and a straw', 'It walks on the water, and under its head it carries a straw.'),
      write(SAMIR, 5, 'Long and in no hurry', 'No legs at all. Take a shoelace, and give it an opinion.'),
      write(
        CHLOE,
        5,
        'A stone that looks back',
        'Four legs, all of them folded. It is as green as the thing it sits on.',
      ),
    ],
    assessed: [
      {
        of: SAMIR,
        by: LENA,
        answers: ['The shoelace. I know exactly how long it is.', 'Where its head is.'],
        feedbackauthor: '<p>I drew an eel. Was it one?</p>',
      },
      { of: CHLOE, by: LENA },
      {
        of: LENA,
        by: SAMIR,
        answers: ['Six legs, that is quickly done.', 'How big it is. Mine covers the whole page.'],
        feedbackauthor: '<p>The straw! I knew it at once.</p>',
      },
      { of: CHLOE, by: SAMIR },
      { of: LENA, by: CHLOE },
      { of: SAMIR, by: CHLOE },
    ],
  },
  {
    section: POND,
    name: 'A pond of one square metre',
    about: '<p>Plan a pond for a balcony. Who lives in it, and what happens when it rains for a week?</p>',
    phase: ASSESSMENT,
    overallfeedbackmode: 2,
    overallfeedbackfiles: 2,
    overallfeedbackmaxbytes: 1024 * 1024,
    instructauthors: '<p>Describe it from above and from the side. Then list everybody who moves in.</p>',
    instructreviewers: `<p>Read the plan as if you had to build it on Saturday. Then tell its author what you would change. A
      sketch says more than ten sentences, so add one if you like.</p>`,
    criteria: [
      {
        description: '<p>Would it hold the water, <strong>also when it rains for a week</strong>?</p>',
        points: 10,
        weight: 2,
      },
      { description: '<p>Is there something to eat for everybody who lives in it?</p>', points: 5 },
      { description: '<p>Would you build it?</p>', answers: ['No', 'With a few changes', 'On Saturday'] },
    ],
    work: [
      write(
        LENA,
        7,
        'A bathtub with a beach',
        'The old tub from the school garden, with stones at one end, so that nobody has to stay. Three snails, one lily.',
      ),
      write(
        SAMIR,
        6,
        'Three buckets and a bridge',
        'One bucket for the plants, one for the snails, and one for the rain that is too much. A plank joins them.',
      ),
      write(CHLOE, 6, 'Half a barrel', 'It held apple juice before. I have measured: two lilies fit in, three do not.'),
    ],
    assessed: [
      { of: SAMIR, by: LENA },
      {
        of: CHLOE,
        by: LENA,
        answers: [[8, 'Barrels are good at that.'], [4, 'What do the lilies eat?'], [1]],
        feedbackauthor: '<p>I would put a stone in, for whoever falls in. See my sketch.</p>',
        files: {
          'With a stone.pdf': drawPdf('Half a barrel, with a stone', 'Water', 'Stone', 'Somebody on the stone'),
        },
      },
      {
        of: LENA,
        by: SAMIR,
        answers: [[9], [0, 'There is one lily, and it is not for eating.'], [2, 'I know where the tub is.']],
        feedbackauthor: '<p>The beach is the best part. Plant something for the snails.</p>',
      },
      { of: CHLOE, by: SAMIR },
      { of: LENA, by: CHLOE },
      { of: SAMIR, by: CHLOE },
      { of: SAMIR, by: MARTA, weight: 2 },
    ],
  },
  {
    section: POND,
    name: 'Explain it to a six-year-old',
    about: `<p>Why does ice float, and why are the fish glad about it? Your reader is six, and asks “why” after every
      sentence.</p>`,
    phase: ASSESSMENT,
    strategy: 'rubric',
    instructauthors: '<p>Five sentences. No word that you would have to explain.</p>',
    instructreviewers: '<p>Be six while you read it. Then be yourself again, and check whether it is true.</p>',
    criteria: [
      {
        description: '<p>Would a six-year-old understand it?</p>',
        answers: ['<p>I did not, either</p>', '<p>The first half</p>', '<p>Yes, and would ask for <em>more</em></p>'],
      },
      {
        description: '<p>Is it true?</p>',
        answers: ['<p>No</p>', '<p>Nearly</p>', '<p>Yes, I have looked it up</p>'],
      },
    ],
    work: [
      write(
        LENA,
        5,
        'The blanket',
        'Ice is a blanket that the pond makes for itself. Below it there is always a little room, and there the fish wait.',
      ),
      write(
        SAMIR,
        4,
        'Why, why, why',
        'Freezing water stretches out its arms and holds hands. So it needs more room, and gets light, and floats.',
      ),
      write(
        CHLOE,
        4,
        'A fish tells it',
        'One morning the ceiling was white. My grandmother said: it comes from above, and it stays there.',
      ),
    ],
    assessed: [
      { of: SAMIR, by: LENA },
      { of: CHLOE, by: LENA, answers: [[2], [1]], feedbackauthor: '<p>I want to hear more of that grandmother.</p>' },
      { of: LENA, by: SAMIR, answers: [[2], [2]] },
      { of: CHLOE, by: SAMIR },
    ],
  },
];
