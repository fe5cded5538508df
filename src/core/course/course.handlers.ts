import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { COURSE_STATUS } from './course-status.table';
import { CHECK_UPDATES_TIMES } from './course-updates.table';
import { CoreCourseFormatDelegate } from './format-delegate.service';
import { makeSingleActivityFormat } from './single-activity/single-activity-format.handler';

export function registerCourseHandlers(): void {
  inject(CoreCourseFormatDelegate).registerHandler(makeSingleActivityFormat());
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
