import type { CoreTableSchema } from '@core/services/database';

/** What users have typed and not sent. An account that signs out takes it along. */
export const DRAFTS: CoreTableSchema = {
  name: 'core_drafts',
  columns: [
    { name: 'id', type: 'TEXT' },
    { name: 'value', type: 'TEXT' },
  ],
  primaryKeys: ['id'],
};
