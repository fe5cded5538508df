/*
 * Offers the participants of a course as a tab. The site is asked first, by whether the web
 * service is available, and then the single course, by its navigation options. The display data
 * passes the course's id to the component.
 */
import { inject } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import type { CoreCourseOptionsDisplayData, CoreCourseOptionsHandler } from '@core/course/options.records';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

const NAME = 'CoreUserParticipants';
/**
 * The participants link handler has the same feature name, so the tab and the links go by one
 * name.
 */
export const PARTICIPANTS_FEATURE = `CoreCourseOptionsDelegate_${NAME}`;

/** The participants as a tab of the course page. */
export class CoreUserParticipantsOptionHandler implements CoreCourseOptionsHandler {
  readonly name = NAME;
  readonly priority = 600;

  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    // Without a current site the tab is off.
    return this.sites.getCurrentSite()?.wsAvailable('core_user_get_participants') ?? false;
  }

  isEnabledForCourse(_courseId: number, navOptions?: CourseOptions): boolean {
    // Only an explicit false hides the tab; missing options or a missing entry count as true.
    return navOptions?.['participants'] ?? true;
  }

  getDisplayData({ id }: CoreCourseRecord): CoreCourseOptionsDisplayData {
    return {
      title: 'core.user.participants',
      class: 'core-user-participants-handler',
      // The component's code is loaded when the tab first needs it.
      component: () => import('./participants').then((m) => m.CoreUserParticipantsComponent),
      componentData: { courseId: id },
    };
  }
}
