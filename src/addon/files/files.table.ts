import type { CoreTableSchema } from '@core/services/database';

/** Private files that wait to be uploaded. */
export const FILES_TABLE: CoreTableSchema = {
  name: 'addon_files_offline_uploads',
  columns: [
    { name: 'timecreated', type: 'INTEGER' },
    { name: 'files', type: 'JSON' },
  ],
  primaryKeys: ['timecreated'],
};
