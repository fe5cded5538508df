import type { CourseOptions, UserCourse } from '@contract/courses';
import type { CoreDownloadStatus } from '@core/services/constants';

export interface CoreEnrolledCourseRecord extends UserCourse {
  /** Address of the course's picture. */
  imageThumb?: string | false;
  navOptions?: CourseOptions;
  admOptions?: CourseOptions;
  /** When the course was read. */
  downloadStatus?: CoreDownloadStatus;
}

/** The course that a page is opened with. Course lists hand on all they know of it, a link only the id. */
export type CoreCourseRecord = Pick<CoreEnrolledCourseRecord, 'id'> & Partial<CoreEnrolledCourseRecord>;
