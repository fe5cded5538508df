/*
 * Holds the plans of six workshops in three course sections, and the types that give such a plan
 * its shape. A plan joins settings, works and assessments, and refers to people by constants and
 * to sections by title, so no record ids appear in it. Between them the six cover the five phases,
 * from one that is still being set up to one that is closed with published work. Grades are
 * written down as finished numbers here, not worked out from criteria. The small helper write
 * shortens the many works that need nothing but an author, an age, a title and a text.
 */
import type { Module } from '../../records/courses';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import { drawPdf } from '../../seed/pdf';
import { AMINA, ELIF, FINN, HUGO, MEI, NOAH, OSKAR, PRIYA, THEODORA, TOMAS, YARA } from '../../seed/weather-class';
import {
  ASSESSMENT,
  CLOSED,
  EVALUATION,
  SETUP,
  SUBMISSION,
  type StoredWorkshop,
  type StoredWorkshopAssessment,
} from './records';

/**
 * The first four fields are what write fills in. The optional ones are added by spreading its
 * result into a larger object, as the two letters to the writer do.
 */
export interface WorkPlan {
  by: number;
  /**
   * Counted back from the present, so a larger number is older. The lists below run from oldest to
   * newest.
   */
  daysAgo: number;
  title: string;
  /**
   * HTML, not plain text.
   */
  text: string;
  /**
   * File name to content. The entries below get their content from drawPdf, under names that end
   * in .pdf.
   */
  files?: Readonly<Record<string, string>>;
  published?: boolean;
  /**
   * Stands beside the grades from classmates and does not replace them: the letter about the map
   * has 18 from Chloe and 19 here.
   */
  gradeover?: number;
  feedback?: { by: number; text: string };
}

/**
 * Two grades that are easily confused: "grade" is for the work assessed, "gradinggrade" for how
 * well the assessor did it. In the closed workshop Lena gives Chloe's letter 15, and earns 4 for
 * doing so. With neither, the entry only says who assesses whom.
 */
interface AssessmentPlan extends Partial<
  Pick<StoredWorkshopAssessment, 'grade' | 'gradinggrade' | 'weight' | 'feedbackauthor' | 'feedbackreviewer'>
> {
  /** The author. */
  of: number;
  /**
   * The one who assesses, and who therefore receives gradinggrade and feedbackreviewer.
   */
  by: number;
  daysAgo?: number;
}

/**
 * Any setting of a stored workshop may be given, and any may be left out, so a plan names only
 * what matters to it. Section, name, about and phase are required.
 */
export interface WorkshopPlan extends Partial<StoredWorkshop['settings']> {
  section: string;
  name: string;
  about: string;
  /**
   * The type admits any number; the plans use the phase constants from the records.
   */
  phase: number;
  groupmode?: Module['groupmode'];
  /**
   * Missing for a workshop in which nobody could hand in yet, such as "A first sentence".
   */
  work?: readonly WorkPlan[];
  /**
   * Each entry needs a work by the same author in the list above, since "of" is the only link
   * between the two.
   */
  assessed?: readonly AssessmentPlan[];
}

/**
 * Matched by position: a title added or moved on one side needs the same on the other.
 */
const [POND, BOOKS, WEATHER] = ['Summer: the crowded pond', 'This month', 'Looking up'];

function write(by: number, daysAgo: number, title: string, text: string): WorkPlan {
  // The text goes in unescaped, which lets the heron poem carry a line break. An ampersand or an
  // angle bracket meant literally has to be written as an entity.
  return { by, daysAgo, title, text: `<p>${text}</p>` };
}

/**
 * Names, titles and numbers here are repeated in workshop.spec.ts, so changing them can break
 * tests. The closed workshop shows why: Lena's letter has 18 from Chloe and 19 from Marta, and
 * Lena's own assessment earned 4, which the spec expects as "19 / 20" and "4 / 5". The order of
 * the two letters counts as well, since the one about the dog is expected second. Assessor grades
 * appear only in the workshops under evaluation or closed. In those still being assessed, entries
 * without a grade sit beside graded ones.
 */
export const WORKSHOPS: readonly WorkshopPlan[] = [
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
      { of: SAMIR, by: LENA, grade: 17, feedbackauthor: '<p>I drew an eel. Was it one?</p>' },
      { of: CHLOE, by: LENA },
      { of: LENA, by: SAMIR, grade: 18, feedbackauthor: '<p>The straw! I knew it at once.</p>' },
      { of: CHLOE, by: SAMIR },
      { of: LENA, by: CHLOE },
      { of: SAMIR, by: CHLOE },
    ],
  },
  {
    section: BOOKS,
    name: 'A first sentence',
    about:
      '<p>One sentence after which nobody can put the book away. We begin when everybody has finished chapter two.</p>',
    phase: SETUP,
    strategy: 'numerrors',
  },
  {
    section: BOOKS,
    name: 'The chapter that is missing',
    about: '<p>Between chapters six and seven a whole winter goes by. What happened?</p>',
    phase: EVALUATION,
    strategy: 'rubric',
    instructauthors: '<p>One page, in the voice of the book.</p>',
    instructreviewers: '<p>Would you have believed that it was in the book?</p>',
    work: [
      write(
        LENA,
        12,
        'The lamp',
        'For eleven nights she did not light it, and no ship came. On the twelfth she heard a bell.',
      ),
      write(CHLOE, 11, 'Snow on the stairs', 'He swept it out of the door, and in the morning it had come back in.'),
    ],
    assessed: [
      { of: CHLOE, by: LENA, grade: 16, gradinggrade: 4, feedbackauthor: '<p>Snow that comes back in: yes.</p>' },
      { of: LENA, by: CHLOE, grade: 19, gradinggrade: 5, feedbackauthor: '<p>I want to know who rang the bell.</p>' },
    ],
  },
  {
    section: BOOKS,
    name: 'A letter to the writer',
    about: '<p>We sent the best two. One of them was answered.</p>',
    phase: CLOSED,
    instructauthors: '<p>Ask one question that you cannot answer yourself.</p>',
    instructreviewers: '<p>Would you answer this letter?</p>',
    conclusion: `<p>Thank you all! The writer’s answer hangs beside the door. She says that she <em>does</em> know who took the
      ninth map, and that she will not tell.</p>`,
    work: [
      {
        ...write(
          LENA,
          30,
          'Who took the map?',
          'Dear Ms Hale, there are nine and a half maps, and I can find only eight.',
        ),
        files: { 'My list of maps.pdf': drawPdf('My list of maps', '1 The bay', '2 The road', '3 The other road') },
        published: true,
        gradeover: 19,
        feedback: { by: MARTA, text: '<p>A real question, and a list to prove it. One point more from me.</p>' },
      },
      {
        ...write(
          CHLOE,
          29,
          'About the dog',
          'Dear Ms Hale, is the dog all right? I stopped reading on page 90 to ask you.',
        ),
        published: true,
      },
    ],
    assessed: [
      { of: LENA, by: CHLOE, grade: 18, gradinggrade: 5, feedbackauthor: '<p>I would answer at once.</p>' },
      {
        of: CHLOE,
        by: LENA,
        grade: 15,
        gradinggrade: 4,
        feedbackauthor: '<p>Read on! It gets better for the dog.</p>',
        feedbackreviewer: '<p>Kind, and you gave a reason.</p>',
      },
    ],
  },
  {
    section: WEATHER,
    name: 'The storm, told by eleven',
    about: '<p>Everybody was somewhere else when it came. Tell us what you saw, and what you measured.</p>',
    phase: ASSESSMENT,
    groupmode: 2,
    strategy: 'relay',
    instructauthors: '<p>Where were you, and what was the first sign?</p>',
    instructreviewers: '<p>What did this one see that you did not?</p>',
    work: [
      write(NOAH, 6, 'From the roof', 'The flag stood still for a minute. Then it turned round.'),
      write(AMINA, 6, 'Under the apple tree', 'Do not stand there, I know. I counted nine seconds, and went in.'),
      write(OSKAR, 6, 'At the bus stop', 'The bus came on time. That was the first sign.'),
      write(PRIYA, 5, 'Eleven degrees less', 'At three it was 24, and at half past three it was 13. I have the table.'),
      write(HUGO, 5, 'I slept', 'My brother says that it was loud.'),
      write(YARA, 5, 'The smell before the rain', 'It smells of stones. Then you have four minutes.'),
      write(FINN, 5, 'What the gate did', 'It opened by itself, and closed by itself, and then it was in the field.'),
      write(
        MEI,
        4,
        'Seven drawings of one cloud',
        'It grew a flat head, like an anvil. After that I drew from inside.',
      ),
      write(ELIF, 4, 'The birds knew', 'At noon there were thirty on the wire, and at two there was none.'),
      write(TOMAS, 4, 'It rained', 'From 15:41 to 16:20, and 18 millimetres. You see, I have learnt.'),
      write(
        THEODORA,
        4,
        'A complete and truthful account of the storm as it was seen from the window of the library',
        'There was a great deal of it.',
      ),
    ],
    assessed: [
      { of: AMINA, by: NOAH, grade: 17 },
      { of: OSKAR, by: NOAH, grade: 14 },
      { of: OSKAR, by: AMINA, grade: 16 },
      { of: PRIYA, by: AMINA, grade: 20, weight: 2 },
      { of: PRIYA, by: OSKAR },
      { of: HUGO, by: OSKAR, grade: 3 },
      { of: NOAH, by: THEODORA, grade: 18 },
      { of: TOMAS, by: ELIF },
    ],
  },
];
