/*
 * Lists assignments for single learners and one group, as plain data that seedAssignments turns
 * into records. Days count from the moment of seeding: duedate looks ahead, so 5 is in five days
 * and -4 was four days ago, while daysAgo looks back. The first two plans have no section and
 * settle on lessons that exist already; the others make theirs. In the frog lesson the grade takes
 * its default day, 6 - 1 = 5 days ago, the same day on which attempt 2 was reopened. The map stays
 * a draft until handIn finds every member among the submitters, and so far there is only Chloe.
 */
import { CHLOE, LENA, MARTA, SAMIR } from '../../../seed/course-plans';
import { drawPdf } from '../../../seed/pdf';
import { FILES, type Plan, RECORDING, TEXT } from './plan';

/**
 * Two plans share this text, and learners meet it at different moments. The tower has no
 * submissiondrafts, so saving is handing in, and saveSubmission calls requireStatement right away.
 * The letter keeps drafts, so Samir can save without the statement, and submitDraft calls for it
 * when he hands his letter in. No code in the seed names the field: it reaches the settings
 * because addAssignment passes on whatever it does not take out. A plan without it gets no default
 * from SETTINGS either.
 */
const STATEMENT = '<p>This is my own work. Where I used the words of others, I say whose they are.</p>';

/** What single learners meet. */
export const LESSONS: readonly Plan[] = [
  {
    name: 'Draw a food web',
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 2,
        texts: { onlinetext: '<p>My web begins with the algae, because everything else does.</p>' },
        files: {
          'Food web of our pond.pdf': drawPdf('Food web of our pond', 'Algae - water flea - stickleback - heron'),
        },
      },
    ],
  },
  { name: 'How high is the tower?', parts: [FILES], duedate: 3, submissionstatement: STATEMENT },
  {
    section: 'Summer: the crowded pond',
    name: 'A letter from the pond',
    about: `<p>You are a dragonfly larva. Write home to your family: what do you eat, who wants to eat you, and what will
      you do when you grow up?</p><p>Add a drawing or a photo, if you like.</p>`,
    attached: {
      'How to begin a letter.pdf': drawPdf('How to begin a letter', 'Say where you are.', 'Say what you can see.'),
    },
    submissiondrafts: true,
    submissionstatement: STATEMENT,
    duedate: 5,
    cutoffdate: 12,
    limits: { 'onlinetext.wordlimitenabled': '1', 'onlinetext.wordlimit': '150', 'file.maxfilesubmissions': '2' },
    work: [{ by: SAMIR, status: 'draft', daysAgo: 1, texts: { onlinetext: '<p>Dear Mum, it is wet here.</p>' } }],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'A map of our bank',
    about: '<p>One map for each group. Mark every plant that is taller than you.</p>',
    teamsubmission: true,
    preventsubmissionnotingroup: true,
    everymembersubmits: true,
    submissiondrafts: true,
    duedate: 9,
    work: [
      {
        by: 'North bank',
        status: 'draft',
        daysAgo: 1,
        texts: { onlinetext: '<p>Reeds: 14. Willow: 1. Chloe: 1.</p>' },
        files: { 'North bank.pdf': drawPdf('North bank', 'Scale: one step is one centimetre.') },
        submitters: [CHLOE],
      },
    ],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'Why do frogs sing?',
    about: '<p>Answer in five sentences, and name your source.</p>',
    parts: [TEXT, FILES],
    maxattempts: 3,
    attemptreopenmethod: 'manual',
    duedate: 4,
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 6,
        texts: { onlinetext: '<p>Because they are happy. Nobody sings like that when it is not.</p>' },
        files: { 'Frog.pdf': drawPdf('A frog, singing') },
        graded: { by: MARTA, comment: '<p>I like the thought! Now find out who is listening, and try again.</p>' },
      },
      { by: LENA, status: 'reopened', attempt: 2, daysAgo: 5 },
    ],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'Ten minutes of silence',
    about: '<p>Sit at the pond for ten minutes. Record one of them, and write down what you heard.</p>',
    parts: [TEXT, RECORDING],
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 3,
        texts: { onlinetext: '<p>Two coots, one plane, my stomach.</p>', soundrecording: '<p>Minute four.</p>' },
        recorded: true,
      },
    ],
  },
  {
    section: 'This month',
    name: 'A page that stayed with you',
    about: '<p>Copy out half a page by hand, take a photo, and say why you chose it.</p>',
    duedate: -4,
    gradeInfo: {
      method: 'simple',
      grade: 3,
      scale: ['Not yet', 'Good', 'Wonderful'].map((label, index) => ({ value: index + 1, label })),
      outcomes: [],
    },
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 5,
        texts: {
          onlinetext: '<p>The one where the lighthouse keeper counts the steps, and there is one too many.</p>',
        },
        files: { 'Half a page.pdf': drawPdf('Half a page', 'One hundred and nineteen. One hundred and twenty.') },
        graded: {
          by: MARTA,
          grade: 3,
          comment: '<p>You made me count my own stairs. Thank you, Lena.</p>',
          annotated: {
            'Half a page, with notes.pdf': drawPdf('Half a page', 'One hundred and twenty.', 'Marta: And then?'),
          },
          files: { 'More lighthouses.pdf': drawPdf('More lighthouses', 'Four books with a light in them') },
        },
      },
    ],
  },
  {
    section: 'Twelve knots',
    name: 'A proof, unsigned',
    about: '<p>Prove that the rope gives a right angle. I read your proofs without your names.</p>',
    parts: [TEXT],
    blindmarking: true,
    duedate: 8,
    work: [{ by: SAMIR, status: 'submitted', daysAgo: 1, texts: { onlinetext: '<p>9 + 16 = 25.</p>' } }],
  },
];
