import type { CoreTableSchema } from '@core/services/database';

export const ATTEMPTS_TABLE: CoreTableSchema = {
  name: 'addon_mod_quiz_attempts',
  columns: [
    { name: 'id', type: 'INTEGER' },
    { name: 'attempt', type: 'INTEGER' },
    { name: 'quizid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'currentpage', type: 'INTEGER' },
    { name: 'finished', type: 'BOOLEAN' },
    { name: 'timeup', type: 'BOOLEAN' },
    { name: 'preflight', type: 'TEXT' },
    { name: 'timecreated', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['id'],
};
