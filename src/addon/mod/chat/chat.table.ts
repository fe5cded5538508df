import type { CoreTableSchema } from '@core/services/database';

/** What was said in chats and is not there yet. */
export const CHAT_TABLE: CoreTableSchema = {
  name: 'addon_mod_chat_offline_messages',
  columns: [
    { name: 'chatid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'message', type: 'TEXT' },
    { name: 'timecreated', type: 'INTEGER' },
  ],
  primaryKeys: ['chatid', 'message', 'timecreated'],
};
