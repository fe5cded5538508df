import type { CoreTableSchema } from '@core/services/database';

/** Notes that wait to be sent. */
export const NOTES_TABLE: CoreTableSchema = {
  name: 'addon_notes_offline_notes',
  columns: [
    { name: 'userid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'publishstate', type: 'TEXT' },
    { name: 'content', type: 'TEXT' },
    { name: 'format', type: 'INTEGER' },
    { name: 'created', type: 'INTEGER' },
    { name: 'lastmodified', type: 'INTEGER' },
  ],
  primaryKeys: ['userid', 'courseid', 'created'],
};
