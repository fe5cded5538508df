/*
 * Lays out the rows in which picks and withdrawals wait. Choice and user form the key, as in the
 * sync id, and the lists of option ids are kept as JSON.
 */
import type { CoreTableSchema } from '@core/services/database';

export const CHOICE_TABLE: CoreTableSchema = {
  name: 'addon_mod_choice_offline_responses',
  columns: [
    { name: 'choiceid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'responses', type: 'JSON' },
    { name: 'deleting', type: 'BOOLEAN' },
    { name: 'timecreated', type: 'INTEGER' },
    { name: 'known', type: 'JSON' },
    { name: 'text', type: 'TEXT' },
  ],
  primaryKeys: ['choiceid', 'userid'],
};
