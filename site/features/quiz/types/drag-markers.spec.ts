/*
 * Checks how markers on a picture are scored and how a marker used several times is drawn once
 * marked.
 */
import { CELL } from '../drag-questions';
import { ddmarker } from './drag-markers';

const NUCLEUS = '110,208';
const [FIRST, SECOND, THIRD] = ['118,84', '392,118', '250,270'];

// The picture has four spots, one for `marker0` and three for `marker1`. With two points in one
// spot, three are right and one is wrong: (3 - 1) / 4 = 0.5.
test.each([
  ['each in its spot', [NUCLEUS, `${THIRD};${FIRST};${SECOND}`], 1],
  ['one is missing', [NUCLEUS, `${FIRST};${SECOND}`], 0.75],
  ['two in one spot', [NUCLEUS, `${FIRST};120,80;${SECOND}`], 0.5],
  ['nothing but a wrong one', [FIRST, ''], 0],
])('markers: %s', (_, [marker0, marker1], part) => {
  expect(ddmarker.mark(CELL, { marker0, marker1 })).toEqual({ state: 'complete', part });
});

test('of a marker in several places, the right and the wrong ones can be told apart', () => {
  const slot = { answers: { marker1: `${FIRST};5,5;${SECOND}` }, sequence: 2, isChecked: false };
  const drawing = {
    plan: CELL,
    slot,
    readOnly: true,
    isMarked: true,
    isExplained: true,
    nameOf: (part: string) => part,
  };
  const { ddArea } = ddmarker.draw!(drawing) as { ddArea: string };
  // Points of equal result share one element, so the wrong "5,5" leaves the group and the copies
  // drop to 2.
  expect(ddArea).toContain(`data-value="${FIRST};${SECOND}" data-group="1" data-copies="2" data-correct="1"`);
  expect(ddArea).toContain('data-value="5,5" data-group="1" data-copies="1" data-correct="0"');
});
