import type { CourseOptions, UserCourse } from '@contract/courses';

export interface CoreEnrolledCourseRecord extends UserCourse {
  /** Address of the course's picture. */
  imageThumb?: string | false;
  navOptions?: CourseOptions;
  admOptions?: CourseOptions;
}

/** The course that a page is opened with. Course lists hand on all they know of it, a link only the id. */
export type CoreCourseRecord = Pick<CoreEnrolledCourseRecord, 'id'> & Partial<CoreEnrolledCourseRecord>;
