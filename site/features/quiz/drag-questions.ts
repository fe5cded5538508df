/*
 * Holds three drag-and-drop questions as plain data, one that fills gaps in a text and two that
 * use a picture. The pictures are drawn once, when the module loads, and the coordinates next to
 * them fit only these drawings. Gaps and places refer to items by position, counted from 1, so a
 * new item belongs at the end of its list.
 */
import { drawCell, drawIris } from '../../seed/pictures';
import type { DragIntoTextPlan } from './types/drag-into-text';
import type { DragMarkersPlan } from './types/drag-markers';
import type { DragOntoImagePlan } from './types/drag-onto-image';

/** Two kinds of words that go to gaps of their own, and two that can be used again. */
export const FROG_YEAR: DragIntoTextPlan = {
  type: 'ddwtos',
  mark: 2,
  text: `<p>The frogs come back to our pond in [[4]]. They lay [[2]], while toads lay [[1]].</p>
    <p>A tadpole breathes in the [[6]], a grown frog breathes [[7]]. In winter it sleeps at the bottom of the [[6]].</p>`,
  items: [
    { label: 'strings' },
    { label: 'clumps' },
    { label: 'nests' },
    { label: 'March', group: 2 },
    { label: 'July', group: 2 },
    { label: 'water', group: 3, copies: 0 },
    { label: 'air', group: 3, copies: 0 },
  ],
  explanation: '<p>Eggs in March, legs in May, and on land by July.</p>',
};

/**
 * The third number of a place picks the item: 2 is the petal, 1 the root. No place names item 5,
 * the cone, so it is left over.
 */
export const IRIS: DragOntoImagePlan = {
  type: 'ddimageortext',
  mark: 2,
  text: '<p>A yellow iris from the north bank. What are its parts called?</p>',
  picture: { source: drawIris(), about: 'A yellow iris in the water, with lines to four of its parts' },
  items: [{ label: 'root' }, { label: 'petal' }, { label: 'leaf' }, { label: 'stem' }, { label: 'cone' }],
  places: [
    [332, 44, 2],
    [78, 132, 3],
    [332, 188, 4],
    [78, 316, 1],
  ],
};

/**
 * Chloroplast has three copies for its three spots; change both numbers together.
 */
export const CELL: DragMarkersPlan = {
  type: 'ddmarker',
  mark: 2,
  text: '<p>Waterweed under the microscope. Mark the nucleus and all three chloroplasts.</p>',
  picture: { source: drawCell(), about: 'A cell with several parts in different shapes and colours' },
  markers: [
    { label: 'Nucleus', spots: [[110, 208, 40]] },
    {
      label: 'Chloroplast',
      copies: 3,
      spots: [
        [118, 84, 40],
        [392, 118, 40],
        [250, 270, 40],
      ],
    },
  ],
  explanation: '<p>Chloroplasts are green: they catch the light.</p>',
};
