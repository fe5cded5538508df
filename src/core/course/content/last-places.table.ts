import type { CoreTableSchema } from '@core/services/database';

/** Where the user left activities that are read in parts. */
export const LAST_PLACES: CoreTableSchema = {
  name: 'last_places',
  columns: [
    { name: 'moduleId', type: 'INTEGER', primaryKey: true },
    { name: 'place', type: 'TEXT' },
  ],
};
