/*
 * Describes one workshop in its assessment phase, in which three builders judge each other's
 * stools by a form called "thumbs". Each of the three assesses the other two, which makes six
 * pairs, and only two of them carry answers. Those answers are places in the shared list of
 * thumbs, in the order of the criteria.
 */
import { RAVI } from '../../../seed/makers-course';
import { FINN, YARA } from '../../../seed/weather-class';
import { ASSESSMENT } from '../records';
import { type WorkshopPlan, write } from './plan';

/**
 * Answers count from 0 in this list, so its order carries meaning: Ravi's [2], [0], [1] for Finn
 * read Up, Down, Sideways. All three criteria share the array, so a change here reaches each of
 * them.
 */
const THUMBS = ['Down', 'Sideways', 'Up'];

/** Is assessed with the form of a plug-in that the school tries. */
export const STOOL: WorkshopPlan = {
  section: 'The long table',
  name: 'Whose stool stands?',
  about: '<p>Three stools, twelve legs, more or less. Sit down on those of the others, carefully.</p>',
  phase: ASSESSMENT,
  strategy: 'thumbs',
  instructauthors: '<p>How did you build it, and what did you do when it rocked?</p>',
  instructreviewers: '<p>Sit down. Stand up again. Then say what you think.</p>',
  criteria: [
    { description: '<p>Does it stand?</p>', answers: THUMBS, weight: 2 },
    { description: '<p>Would you sit on it for a whole lesson?</p>', answers: THUMBS },
    { description: '<p>Are your trousers still whole?</p>', answers: THUMBS },
  ],
  work: [
    write(RAVI, 4, 'Three legs cannot rock', 'So I built it with three. Nobody had said how many.'),
    write(YARA, 4, 'The milking stool', 'My grandmother drew it from memory. The cow has to be imagined.'),
    write(
      FINN,
      3,
      'Sawn off, and again',
      'It rocked, so I took a bit off one leg, and then off the others. It is a low stool.',
    ),
  ],
  assessed: [
    { of: YARA, by: RAVI },
    { of: FINN, by: RAVI, answers: [[2], [0], [1]], feedbackauthor: '<p>It stands! My knees are beside my ears.</p>' },
    { of: RAVI, by: YARA, answers: [[2], [1], [2]] },
    { of: FINN, by: YARA },
    { of: RAVI, by: FINN },
    { of: YARA, by: FINN },
  ],
};
