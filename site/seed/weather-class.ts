/*
 * Describes one large class: its people, with the looks for their portraits, and the course that
 * they share. Rows and ids are tied by position alone: the first row belongs to id 9, the fifth to
 * 13, the eleventh to 19. The course and its groups name people by the constants that hold these
 * ids, so a new person needs a row, a constant and a number at the same place in each list.
 */
import { MARTA } from './course-plans';
import type { CoursePlan } from './plan';
import type { Portrait } from './pictures';

/**
 * No row can set a background; the other required fields must all be there once a row has looks.
 */
type Looks = Omit<Portrait, 'background'>;

/** In the order of their ids. Not everybody likes to be drawn. */
export const WEATHER_CLASS: readonly (readonly [firstname: string, lastname: string, looks?: Looks])[] = [
  ['Noah', 'Bennett', { hair: 'short', hairColour: '#a5682a', skin: '#f6d2b8', shirt: '#2766ad' }],
  ['Amina', 'Diallo', { hair: 'bun', hairColour: '#1f1a17', skin: '#7a4a2f', shirt: '#edae49' }],
  ['Oskar', 'Nilsson', { hair: 'curly', hairColour: '#e0b873', skin: '#f8dcc6', shirt: '#588b5b' }],
  ['Priya', 'Raman', { hair: 'long', hairColour: '#231a16', skin: '#b87d52', shirt: '#d1495b' }],
  ['Hugo', 'Laurent'],
  ['Yara', 'Costa', { hair: 'curly', hairColour: '#3a2418', skin: '#c68f65', shirt: '#2f6f62' }],
  ['Finn', 'O’Brien', { hair: 'short', hairColour: '#b5502a', skin: '#f8dcc6', shirt: '#3d405b' }],
  ['Mei', 'Chen', { hair: 'bun', hairColour: '#1d1b1e', skin: '#efcaa4', shirt: '#c8553d' }],
  ['Elif', 'Demir', { hair: 'long', hairColour: '#5b3a29', skin: '#e9bd95', shirt: '#1a5394' }],
  ['Tomás', 'Herrera', { hair: 'short', hairColour: '#2a211c', skin: '#d6a077', shirt: '#ef8354' }],
  ['Theodora', 'Featherstone-Papadopoulos', { hair: 'long', hairColour: '#8a5a34', skin: '#f1c7a5', shirt: '#66a182' }],
];

/**
 * The ids run on from 9 without a gap. Ten of them come back below in one group each; 17 learns in
 * the course but is in no group.
 */
export const [NOAH, AMINA, OSKAR, PRIYA, HUGO, YARA, FINN, MEI, ELIF, TOMAS, THEODORA] = [
  9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19,
];

/** The largest class of the school: enough to lose sight of somebody. */
export const WEATHER_COURSE: CoursePlan = {
  fullname: 'Geography: The weather on our hill',
  summary: '<p>Eleven people, one thermometer, and the question of whether tomorrow will be dry.</p>',
  category: 'Sciences',
  cover: ['cloud', '#9cc4de'],
  from: -8,
  to: 10,
  teacher: MARTA,
  learners: [NOAH, AMINA, OSKAR, PRIYA, HUGO, YARA, FINN, MEI, ELIF, TOMAS, THEODORA],
  groups: {
    'The roof': [NOAH, PRIYA, MEI, THEODORA],
    'The orchard': [AMINA, HUGO, TOMAS],
    'The gate': [OSKAR, YARA, FINN],
  },
  topics: [
    {
      name: 'Looking up',
      lessons: [
        {
          type: 'page',
          name: 'How to read the thermometer',
          text: '<p>In the shade, at the height of your eyes, and always at eight in the morning.</p>',
        },
      ],
    },
  ],
};
