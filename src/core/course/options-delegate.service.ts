/*
 * Finds out which handlers have a tab for a course and remembers the answer by course id. A
 * request waits for the handlers to load, takes the remembered search or starts one, and then asks
 * each chosen handler for its display data afresh. The map holds promises rather than results, so
 * requests that overlap share one search. Clearing a course, or a change of the handlers, makes
 * the next request search again.
 */
import { Injectable, inject } from '@angular/core';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { settleAll } from '@core/services/settle-all';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreCourseOptionsDisplayData, CoreCourseOptionsHandler } from './options.records';

export interface CoreCourseOptionsEntry {
  readonly name: string;
  readonly priority: number;
  readonly data: CoreCourseOptionsDisplayData;
}

/** The tabs that features add to the course page. */
@Injectable({ providedIn: 'root' })
export class CoreCourseOptionsDelegate extends CoreDelegateBase<CoreCourseOptionsHandler> {
  private readonly courses = inject(CoreCoursesProvider);
  /** Those enabled for each course, by its id. */
  private readonly known = new Map<number, Promise<readonly CoreCourseOptionsHandler[]>>();

  constructor() {
    super('CoreCourseOptionsDelegate');
  }

  /** Highest priority first. Kept until `clearAndInvalidateCoursesOptions`. */
  async getHandlersForCourse(course: CoreCourseRecord): Promise<readonly CoreCourseOptionsEntry[]> {
    await this.whenOwnLoaded();
    // They ask the site, and need not wait until those that it brings have joined.
    this.findKnown(course).catch(() => undefined);
    // The second lookup is needed because `handlersChanged` may have emptied the map during this
    // wait. If it did not, the same promise comes back and the handlers are not asked twice.
    await this.whenLoaded();
    return (await this.findKnown(course)).map((handler) => ({
      name: handler.name,
      priority: handler.priority,
      data: handler.getDisplayData(course),
    }));
  }

  /** Without an id for every course. */
  async clearAndInvalidateCoursesOptions(courseId?: number): Promise<void> {
    if (courseId === undefined) {
      this.known.clear();
    } else {
      this.known.delete(courseId);
    }
    // Goes to the enabled handlers, whether or not they had a tab for the course; those without
    // the optional method are passed over.
    const handlers = [...this.enabledHandlers().values()];
    await settleAll(handlers.map(async (handler) => handler.invalidateEnabledForCourse?.(courseId)));
  }

  /** Another site has other courses under the same ids. */
  protected override handlersChanged(): void {
    this.known.clear();
  }

  private findKnown(course: CoreCourseRecord): Promise<readonly CoreCourseOptionsHandler[]> {
    const handlers = this.known.get(course.id) ?? this.findEnabled(course);
    // Stored before anything is awaited, so a second caller finds the search that is still
    // running.
    this.known.set(course.id, handlers);
    return handlers;
  }

  private async findEnabled(course: CoreCourseRecord): Promise<readonly CoreCourseOptionsHandler[]> {
    const { navOptions, admOptions } = await this.getOptions(course);
    // Sorts a copy: priorities 100, 300 and 200 become 300, 200 and 100, and equal ones keep the
    // order of the map.
    const handlers = [...this.enabledHandlers().values()].sort((one, other) => other.priority - one.priority);
    const answers = await Promise.all(
      handlers.map(async (handler) => {
        // Caught for each handler, since one rejection would make `Promise.all` fail and take the
        // other tabs with it.
        try {
          return await handler.isEnabledForCourse(course.id, navOptions, admOptions);
        } catch (error) {
          this.logger.warn(`The handler ${handler.name} does not tell whether it serves the course`, error);
          return false;
        }
      }),
    );
    // `Promise.all` keeps the order of its input, so the indexes match: answers true, false, true
    // keep the first and third handler.
    return handlers.filter((_, index) => answers[index]);
  }

  /** Links open a course with its id alone. */
  private async getOptions(course: CoreCourseRecord): Promise<Pick<CoreCourseRecord, 'navOptions' | 'admOptions'>> {
    // The course is used as it is when it brings `navOptions`, when no handler would read them, or
    // when the site cannot be asked. In the last two cases the options may be undefined.
    if (course.navOptions || !this.enabledHandlers().size || !this.courses.canGetAdminAndNavOptions()) {
      return course;
    }
    const { navOptions, admOptions } = await this.courses.getCoursesAdminAndNavOptions([course.id]);
    // The answer is keyed by course id, so for course 7 the entries under 7 are taken out.
    return { navOptions: navOptions[course.id], admOptions: admOptions[course.id] };
  }
}
