import type { CoreTableSchema } from '@core/services/database';

/** What users have typed and not sent. It goes with the account. */
export const DRAFTS: CoreTableSchema = {
  name: 'core_drafts',
  columns: [
    { name: 'id', type: 'TEXT' },
    { name: 'value', type: 'TEXT' },
  ],
  primaryKeys: ['id'],
};
