import type { CoreTableSchema } from '@core/services/database';

/** A new picture of the account's user, on its way to the site. */
export const PICTURES: CoreTableSchema = {
  name: 'core_user_offline_pictures',
  columns: [
    { name: 'userid', type: 'INTEGER' },
    { name: 'known', type: 'TEXT' },
    { name: 'files', type: 'JSON' },
  ],
  primaryKeys: ['userid'],
};
