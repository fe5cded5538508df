import { inject } from '@angular/core';
import type { CorePageChoices } from '@core/navigation/page';
import type { CorePageParams } from '@core/navigation/page-registry';
import { hasSiteHome } from '@core/sitehome/sitehome.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseCards } from '../course-cards.service';
import type { CoreEnrolledCourseRecord } from '../courses.records';

/** The places of the tabs. */
const [SITE_HOME, COURSES] = [0, 2];

/** Where the user begins, as the site has it. */
export function findFirstTab(site?: CoreSite): number {
  return site && hasSiteHome(site) && site.getInfo()?.userhomepage === 0 ? SITE_HOME : COURSES;
}

/** What the overview shows first. Nothing when that is not the courses. */
export async function readFirstTab({
  chosen,
}: CorePageParams): Promise<readonly CoreEnrolledCourseRecord[] | undefined> {
  const { tab } = (chosen ?? {}) as CorePageChoices;
  const first = tab ?? findFirstTab(inject(CoreSitesProvider).getCurrentSite());
  return first === COURSES ? inject(CoreCourseCards).read() : undefined;
}
