/*
 * Describes the type whose markers are set freely on a picture. The answers belong to the markers
 * and not to places: the field of a marker holds its points.
 */
import type { DragOntoImageQuestion } from '@contract/questions';
import type { CoreQuestionHandler } from '@core/question/question.records';
import { fillIn, findMarkers, getZoneProgress } from '../drag/drag-html';

export const dragMarkerType: CoreQuestionHandler<DragOntoImageQuestion> = {
  name: 'AddonQtypeDdMarker',
  type: 'qtype_ddmarker',
  isEnabled: () => true,
  getComponent: () => () => import('./ddmarker').then((m) => m.AddonQtypeDdMarkerComponent),
  restore: (question, answers) => ({ ...question, ddArea: fillIn(question.ddArea, answers) }),
  // A marker is named once, however many points it has: with "5,5;7,9" for Reed and '' for Frog
  // the result is "Reed".
  describe: ({ ddArea }, answers) =>
    findMarkers(ddArea)
      .filter(({ name }) => answers[name])
      .map(({ label }) => label)
      .join(', '),
  // Nobody knows how many markers are wanted, so that one is an answer.
  getProgress: ({ ddArea }, answers) => (getZoneProgress(ddArea, answers) === 'todo' ? 'todo' : 'complete'),
};
