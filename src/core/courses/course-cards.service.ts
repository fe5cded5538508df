/*
 * Joins the enrolled courses with pictures, options and download statuses, so that one list holds
 * everything a card shows. The ids from the first reading feed the other three, which run side by
 * side and are then merged back into the courses. Invalidating covers the course list, the options
 * and the picture lookup, but not the download statuses.
 */
import { Injectable, inject } from '@angular/core';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import type { CoreEnrolledCourseRecord } from './courses.records';
import { CoreCoursesProvider } from './courses.service';

/** The user's courses with all that their cards show. */
@Injectable({ providedIn: 'root' })
export class CoreCourseCards {
  private readonly course = inject(CoreCourseProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly options = inject(CoreCourseOptionsDelegate);

  /** They show without their pictures while nobody knows these. */
  async read(): Promise<readonly CoreEnrolledCourseRecord[]> {
    const courses = await this.courses.getUserCourses();
    const ids = courses.map(({ id }) => id);
    // A failed picture lookup counts as an empty list, and no ids means no lookup at all. A
    // failure of the options or the statuses rejects the whole reading.
    const [offered, options, statuses] = await Promise.all([
      ids.length && this.courses.isGetCoursesByFieldAvailable()
        ? this.courses.getCoursesByField('ids', ids.join()).catch(() => [])
        : [],
      this.courses.canGetAdminAndNavOptions() ? this.courses.getCoursesAdminAndNavOptions(ids) : undefined,
      this.course.getCourseStatuses(ids),
    ]);
    // Pictures and options are matched by course id, but statuses by position, so nothing may
    // reorder or filter the courses between the two steps.
    return courses.map((course, place) => ({
      ...course,
      imageThumb: offered.find(({ id }) => id === course.id)?.overviewfiles[0]?.fileurl ?? false,
      navOptions: options?.navOptions[course.id],
      admOptions: options?.admOptions[course.id],
      downloadStatus: statuses[place],
    }));
  }

  /** Never fails. */
  async invalidate(): Promise<void> {
    // The ids are needed before the list is invalidated, because the picture lookup is keyed by
    // them: courses 3 and 8 give '3,8', the same form that read() asks with.
    const shown = await this.courses.getUserCourses(true).catch(() => []);
    await Promise.allSettled([
      this.courses.invalidateUserCourses(),
      this.options.clearAndInvalidateCoursesOptions(),
      this.courses.invalidateCoursesByField('ids', shown.map(({ id }) => id).join()),
    ]);
  }
}
