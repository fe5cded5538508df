import { hasRoomForDetails } from '@core/components/split-view/split-view';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { AddonCompetencyPlace } from './competency.records';

/** Opens a competency of a plan or a course; where there is room, beside the others of that place. */
export function openCompetency(nav: CoreNavController, competencyId: number, place: AddonCompetencyPlace) {
  const page = hasRoomForDetails() ? 'AddonCompetencyCompetenciesPage' : 'AddonCompetencyCompetencyPage';
  return nav.push(page, { competencyId, ...place });
}
