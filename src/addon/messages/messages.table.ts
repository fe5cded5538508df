import type { CoreTableSchema } from '@core/services/database';

/** Messages that wait to be sent. */
export const MESSAGES_TABLE: CoreTableSchema = {
  name: 'addon_messages_offline_messages',
  columns: [
    { name: 'touserid', type: 'INTEGER' },
    { name: 'smallmessage', type: 'TEXT' },
    { name: 'timecreated', type: 'INTEGER' },
  ],
  primaryKeys: ['touserid', 'smallmessage', 'timecreated'],
};
