import type { CompletionStatus, CourseModule, CourseSection } from '@contract/course';
import type { CoreCourseModuleDisplayData } from './module.records';

export interface CoreCourseModuleCompletionStatus extends CompletionStatus {
  courseId: number;
}

export interface CoreCourseModuleRecord extends CourseModule {
  /** Missing when the completion is not tracked. */
  completionstatus?: CoreCourseModuleCompletionStatus;
  /** The module's row. Missing until the course helper has asked the handler for it. */
  handlerData?: CoreCourseModuleDisplayData;
}

export interface CoreCourseSectionRecord extends CourseSection {
  modules?: CoreCourseModuleRecord[];
  /** A section without content is not shown. */
  hasContent?: boolean;
  /** The name as plain text. */
  formattedName?: string;
}
