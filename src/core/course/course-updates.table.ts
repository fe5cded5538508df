import type { CoreTableSchema } from '@core/services/database';

/** When the site was last asked for changes of a course, in seconds. */
export const CHECK_UPDATES_TIMES: CoreTableSchema = {
  name: 'check_updates_times',
  columns: [
    { name: 'courseId', type: 'INTEGER', primaryKey: true },
    { name: 'time', type: 'INTEGER', notNull: true },
  ],
};
