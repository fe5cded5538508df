import { CELL, FROG_YEAR, IRIS } from './drag-questions';
import type { QuestionPlan } from './types';

/** A question of each type, on pages for one thumb. */
export const SUMMER_QUESTIONS: readonly (readonly QuestionPlan[])[] = [
  [
    {
      type: 'description',
      text: '<p>It is July. The water is warm, and there is <strong>less air in it</strong> than in March.</p>',
    },
    {
      type: 'multichoice',
      text: '<p>Who carries a bubble of air down from the surface?</p>',
      options: [
        { text: 'The water spider', isRight: true, feedback: 'Yes. It even builds a bell of it.' },
        { text: 'The water flea', feedback: 'It breathes through its skin.' },
        { text: 'The pond snail', feedback: 'It comes up and breathes there.' },
      ],
    },
    {
      type: 'gapselect',
      text: `<p>A [[dragonfly]] spreads its wings when it rests, a [[damselfly]] folds them.
        Both begin their lives [[under water]].</p>`,
      mark: 3,
      groups: [
        ['dragonfly', 'damselfly', 'mayfly'],
        ['under water', 'in the reeds', 'in the mud of the bank'],
      ],
      explanation:
        '<p>The larva of a dragonfly hunts in the pond for up to four years before it flies for a few weeks.</p>',
    },
  ],
  [
    {
      type: 'multianswer',
      text: `<p>A page of our field book got wet. Fill in what is missing.</p>
        <table><tbody>
        <tr><th>Walks on the water</th><td>[[skater]]</td></tr>
        <tr><th>Its legs</th><td>[[legs]]</td></tr>
        <tr><th>What a pond snail eats</th><td>[[food]]</td></tr></tbody></table>
        <p>Which of the two would sink in soapy water? [[sinks]]</p>`,
      mark: 4,
      gaps: {
        skater: { words: ['pond skater', 'pond skaters', 'water strider'] },
        legs: { number: 6 },
        food: { choices: ['algae', 'small fish', 'mosquitoes'] },
        sinks: { choices: ['the walker', 'the snail'], areAllShown: true },
      },
      explanation: '<p>Soap breaks the skin of the water, and nothing holds the skater up any more.</p>',
    },
    {
      type: 'match',
      text: '<p>Who eats whom?</p>',
      mark: 3,
      pairs: [
        ['Water flea', 'algae'],
        ['Stickleback', 'water fleas'],
        ['Heron', 'sticklebacks'],
      ],
    },
  ],
  [
    {
      type: 'shortanswer',
      text: '<p>What do we call the small green plants that cover the whole pond in August?</p>',
      right: ['duckweed', 'the duckweed'],
    },
    {
      type: 'calculated',
      text: '<p>Duckweed covers twice as much of the pond each week. One eighth is green now. In how many weeks is all of it?</p>',
      right: 3,
      units: ['weeks', 'days'],
      unitsAs: 'select',
    },
    {
      type: 'essay',
      format: 'plain',
      mark: 2,
      text: '<p>The pond is green from bank to bank. Who has a hard time now, and why?</p>',
    },
  ],
  [FROG_YEAR],
  [IRIS, CELL],
];
