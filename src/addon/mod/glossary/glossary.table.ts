import type { CoreTableSchema } from '@core/services/database';

export const ENTRIES_TABLE: CoreTableSchema = {
  name: 'addon_mod_glossary_add_entry',
  columns: [
    { name: 'glossaryid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'concept', type: 'TEXT' },
    { name: 'definition', type: 'TEXT' },
    { name: 'options', type: 'JSON' },
    { name: 'attachments', type: 'JSON' },
    { name: 'timecreated', type: 'INTEGER' },
  ],
  primaryKeys: ['glossaryid', 'userid', 'timecreated'],
};
