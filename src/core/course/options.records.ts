import type { CourseOptions } from '@contract/courses';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';

/** Adds a tab to the course page. */
export interface CoreCourseOptionsHandler extends CoreDelegateHandler {
  /** Higher ones come first. */
  readonly priority: number;
  isEnabledForCourse(
    courseId: number,
    navOptions?: CourseOptions,
    admOptions?: CourseOptions,
  ): boolean | Promise<boolean>;
  getDisplayData(course: CoreCourseRecord): CoreCourseOptionsDisplayData;
  /** Forgets what `isEnabledForCourse` found out about the course, or about every course. */
  invalidateEnabledForCourse?(courseId?: number): Promise<void>;
}

export interface CoreCourseOptionsDisplayData {
  /** Translation key. */
  readonly title: string;
  readonly class: string;
  readonly component: CoreComponentLoader;
  /** The component's inputs by name. */
  readonly componentData: Readonly<Record<string, unknown>>;
}
