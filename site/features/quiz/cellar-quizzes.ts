import type { QuizPlan } from './plan';

/** With a question, a behaviour and a rule of the school's own. */
export const CELLAR_QUIZZES: readonly QuizPlan[] = [
  {
    section: 'The joiner’s bench',
    name: 'Nails and screws',
    about: '<p>Estimate first, then measure. Half of the points are for being near.</p>',
    preferredbehaviour: 'hint',
    allowoffline: true,
    pages: [
      [
        {
          type: 'estimate',
          text: '<p>You nail a board of 20 millimetres onto a beam. How long is your nail?</p>',
          right: 60,
          near: 10,
          scale: { from: 20, to: 120, step: 5, unit: 'mm' },
          hint: 'Two thirds of it hold in the beam.',
          explanation: '<p>Three times the board: 20 millimetres go through it, 40 hold.</p>',
        },
        {
          type: 'multichoice',
          text: '<p>Why does a board split when the nail sits close to its end?</p>',
          options: [
            {
              text: 'The nail pushes the fibres apart',
              isRight: true,
              feedback: 'Yes. Make its tip blunt, and it cuts them.',
            },
            { text: 'The wood is drier there' },
            { text: 'The hammer bounces' },
          ],
          hint: 'Fibres run along the board like straws in a bundle.',
        },
      ],
      [
        {
          type: 'estimate',
          text: '<p>A screw of 4 millimetres goes into oak. How wide is the hole that you drill first?</p>',
          right: 3,
          near: 0.5,
          scale: { from: 1, to: 6, step: 0.5, unit: 'mm' },
          hint: 'The thread has to bite, the core has not.',
        },
      ],
    ],
  },
  {
    section: 'The saw bench',
    name: 'Before you saw',
    about: '<p>Two questions at the machine. Nobody switches it on before.</p>',
    goggles: true,
    pages: [
      [
        {
          type: 'multichoice',
          text: '<p>Which of these do you take off first?</p>',
          multi: true,
          options: [
            { text: 'Gloves', isRight: true },
            { text: 'A scarf', isRight: true },
            { text: 'The goggles' },
            { text: 'Your shoes' },
          ],
          explanation: '<p>The blade pulls in whatever hangs loose, and gloves with the hand in them.</p>',
        },
        {
          type: 'shortanswer',
          text: '<p>With what do you push the last bit of wood past the blade?</p>',
          right: ['push stick', 'a push stick', 'the push stick', 'with a push stick'],
        },
      ],
    ],
  },
];
