import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreDelegateBase } from '@core/services/delegate-base';
import type { CoreCourseOptionsDisplayData, CoreCourseOptionsHandler } from './options.records';

export interface CoreCourseOptionsEntry {
  readonly name: string;
  readonly priority: number;
  readonly data: CoreCourseOptionsDisplayData;
}

/** The tabs that features add to the course page. */
export abstract class CoreCourseOptionsDelegate extends CoreDelegateBase<CoreCourseOptionsHandler> {
  /** Highest priority first. Kept until `clearAndInvalidateCoursesOptions`. */
  abstract getHandlersForCourse(course: CoreCourseRecord): Promise<readonly CoreCourseOptionsEntry[]>;

  /** Without an id for every course. */
  abstract clearAndInvalidateCoursesOptions(courseId?: number): Promise<void>;
}
