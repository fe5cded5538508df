/*
 * Describes the columns of addon_mod_data_entry, keyed by dataid and entryid together, so that one
 * entry of one database has at most one row with its action and fields.
 */
import type { CoreTableSchema } from '@core/services/database';

export const DATA_ENTRY_TABLE: CoreTableSchema = {
  name: 'addon_mod_data_entry',
  columns: [
    { name: 'dataid', type: 'INTEGER' },
    { name: 'entryid', type: 'INTEGER' },
    { name: 'groupid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'cmid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'action', type: 'TEXT' },
    { name: 'fields', type: 'JSON' },
    { name: 'words', type: 'TEXT' },
    { name: 'known', type: 'INTEGER' },
  ],
  primaryKeys: ['dataid', 'entryid'],
};
