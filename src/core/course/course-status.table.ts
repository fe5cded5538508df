import type { CoreDownloadStatus } from '@core/services/constants';
import type { CoreTableSchema } from '@core/services/database';

/** How far the download of each course is. Times are in seconds. */
export const COURSE_STATUS: CoreTableSchema = {
  name: 'course_status',
  columns: [
    { name: 'id', type: 'INTEGER', primaryKey: true },
    { name: 'status', type: 'TEXT', notNull: true },
    { name: 'previousStatus', type: 'TEXT' },
    { name: 'downloadTime', type: 'INTEGER' },
    { name: 'previousDownloadTime', type: 'INTEGER' },
  ],
};

export interface CoreCourseStatusRow {
  /** Of the course. */
  readonly id: number;
  readonly status: CoreDownloadStatus;
  readonly previousStatus: CoreDownloadStatus;
  readonly downloadTime: number;
  readonly previousDownloadTime: number;
}
