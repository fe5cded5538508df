import { DestroyRef, inject } from '@angular/core';
import type { CoreContent } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseProvider } from './course.service';

/**
 * For a screen that shows what the site makes of a learner's work, such as grades. It asks the site again once the user has
 * done something in a course, and when they come back to it. To be called where its component is made.
 *
 * @param keys how the cache keys of what it reads begin
 */
export function followProgress(content: CoreContent<unknown>, keys: string): void {
  const sites = inject(CoreSitesProvider);
  const siteId = sites.getCurrentSiteId();
  const age = async () => (await sites.getSite(siteId)).ageAnswersStartingWith(keys).catch(() => undefined);
  const renew = () => age().then(() => content.reading.catchUp());
  const observer = inject(CoreEventsProvider).on(CoreCourseProvider.COMPLETION_CHANGED, () => void renew(), siteId);
  inject(DestroyRef).onDestroy(() => observer.off());
  content.reading.followAbsences();
  content.reading.followVisits();
}
