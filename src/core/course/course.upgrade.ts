/*
 * Registers the column renames for two course tables of a site's database, so that rows stored
 * under the old names stay readable.
 */
import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { COURSE_STATUS } from './course-status.table';
import { CHECK_UPDATES_TIMES } from './course-updates.table';

export function registerCourseUpgrade(): void {
  // Because of inject, the function has to be called in an injection context. Each newName must
  // match the column in the table's definition.
  inject(CoreUpdateManagerProvider).registerSiteTablesMigration([
    {
      name: COURSE_STATUS.name,
      fields: [
        { name: 'previous', newName: 'previousStatus' },
        { name: 'downloadtime', newName: 'downloadTime' },
        { name: 'previousdownloadtime', newName: 'previousDownloadTime' },
      ],
    },
    { name: CHECK_UPDATES_TIMES.name, fields: [{ name: 'courseid', newName: 'courseId' }] },
  ]);
}
