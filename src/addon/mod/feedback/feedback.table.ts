import type { CoreTableSchema } from '@core/services/database';

/** Pages of forms that wait to be sent, in the order in which they were answered. */
export const FEEDBACK_TABLE: CoreTableSchema = {
  name: 'addon_mod_feedback_responses',
  columns: [
    { name: 'feedbackid', type: 'INTEGER' },
    { name: 'page', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'responses', type: 'JSON' },
    { name: 'goprevious', type: 'BOOLEAN' },
    { name: 'completed', type: 'BOOLEAN' },
    { name: 'text', type: 'TEXT' },
    { name: 'known', type: 'INTEGER' },
  ],
  primaryKeys: ['feedbackid', 'page'],
};
