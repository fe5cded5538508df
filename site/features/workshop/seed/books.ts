/*
 * Plans four workshops for one section, each in a different phase: setup, assessment, evaluation
 * and closed. The plans are plain data; seedWorkshops in index.ts turns each one into a lesson
 * with its criteria, submissions and assessments, and works out the grades from the answers.
 * Settings that a plan leaves out, such as the strategy of the closed workshop, come from the
 * defaults there. Within a plan the parts depend on each other: assessments point to submissions
 * by author, and answers to criteria by position.
 */
import { CHLOE, LENA, MARTA } from '../../../seed/course-plans';
import { drawPdf } from '../../../seed/pdf';
import { ASSESSMENT, CLOSED, EVALUATION, SETUP } from '../records';
import { type WorkshopPlan, write } from './plan';

/**
 * Goes to school.findSection with each plan here, so it has to name a section that the school
 * already has when the workshops are seeded.
 */
const BOOKS = 'This month';

/**
 * In an answer the first entry is the value, the second the comment. Where a criterion lists
 * answers, the value is a place counted from 0, the worst first: [1, 'Twenty-three!'] picks the
 * second of two. Where it has points, the value is the points, so 8 means 8 of 10. An assessment
 * without answers or a grade, like the first one in the second workshop, is seeded as not yet
 * done. Each author named by "of" needs an entry in the work of the same plan, or no submission id
 * is found. A criterion inserted in the middle shifts the answers after it.
 */
export const BOOK_WORKSHOPS: readonly WorkshopPlan[] = [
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
    name: 'Sixty words, and not the end',
    about: `<p>Make somebody want to read this book. You have sixty words, and the end is not for sale.</p>`,
    phase: ASSESSMENT,
    strategy: 'numerrors',
    instructauthors: '<p>Count twice.</p>',
    instructreviewers: '<p>Count, too. Then forget that you know the book.</p>',
    criteria: [
      {
        description: '<p>Are there no more than sixty words?</p>',
        answers: ['<p>There are more</p>', '<p>I have counted: it is fine</p>'],
      },
      {
        description: '<p>Is the end still a secret?</p>',
        answers: ['<p>Not any more</p>', '<p>Yes</p>'],
        weight: 2,
      },
      {
        description: '<p>Are all names spelt as in the book?</p>',
        answers: ['<p>One of them is not</p>', '<p>Yes</p>'],
      },
    ],
    work: [
      write(
        LENA,
        4,
        'One map too few',
        'Every night Marlow lights the lamp, and every night a ship comes home. Then a map is missing, and with it the way.',
      ),
      write(
        CHLOE,
        3,
        'Mostly about the dog',
        'There is an island, and there are nine maps. Everybody looks for the ninth. I looked for the dog.',
      ),
    ],
    assessed: [
      { of: CHLOE, by: LENA },
      {
        of: LENA,
        by: CHLOE,
        answers: [[1, 'Twenty-three!'], [1], [0, 'Marlowe has an e at the end.']],
        feedbackauthor: '<p>I would read it, if I had not.</p>',
      },
    ],
  },
  {
    section: BOOKS,
    name: 'The chapter that is missing',
    about: '<p>Between chapters six and seven a whole winter goes by. What happened?</p>',
    phase: EVALUATION,
    strategy: 'rubric',
    instructauthors: '<p>One page, in the voice of the book.</p>',
    instructreviewers: '<p>Would you have believed that it was in the book?</p>',
    criteria: [
      {
        description: '<p>Does it sound like the book?</p>',
        answers: ['<p>Like another one</p>', '<p>Now and then</p>', '<p>In every line</p>'],
      },
      {
        description: '<p>Does it fit in between?</p>',
        answers: ['<p>Chapter seven would have to change</p>', '<p>With a little push</p>', '<p>As if cut out</p>'],
      },
    ],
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
      { of: CHLOE, by: LENA, answers: [[2], [1]], feedbackauthor: '<p>Snow that comes back in: yes.</p>' },
      { of: LENA, by: CHLOE, answers: [[2], [2]], feedbackauthor: '<p>I want to know who rang the bell.</p>' },
    ],
  },
  {
    section: BOOKS,
    name: 'A letter to the writer',
    about: '<p>We sent the best two. One of them was answered.</p>',
    phase: CLOSED,
    instructauthors: '<p>Ask one question that you cannot answer yourself.</p>',
    instructreviewers: '<p>Would you answer this letter?</p>',
    criteria: [
      { description: '<p>Can only the writer answer it?</p>', points: 10 },
      { description: '<p>Would you like to get such a letter?</p>', points: 10 },
    ],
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
      {
        of: LENA,
        by: CHLOE,
        answers: [[10], [8, 'If I had taken the map, no.']],
        feedbackauthor: '<p>I would answer at once.</p>',
      },
      {
        of: CHLOE,
        by: LENA,
        answers: [[5, 'Page 91 can, too.'], [10]],
        feedbackauthor: '<p>Read on! It gets better for the dog.</p>',
        feedbackreviewer: '<p>Kind, and you gave a reason. But you told her how it goes on.</p>',
        gradinggradeover: 4,
        gradinggradeoverby: MARTA,
      },
    ],
  },
];
