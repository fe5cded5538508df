import type { CoreTableSchema } from '@core/services/database';

/** Answers that wait to be sent, one row for each survey and user. */
export const SURVEY_TABLE: CoreTableSchema = {
  name: 'addon_mod_survey_answers',
  columns: [
    { name: 'surveyid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'answers', type: 'JSON' },
    { name: 'text', type: 'TEXT' },
  ],
  primaryKeys: ['surveyid', 'userid'],
};
