import type { CoreTableSchema } from '@core/services/database';

/** The people that this device has seen. Those of whom it knows the name and the picture alone have no `profile`. */
export const USERS: CoreTableSchema = {
  name: 'users',
  columns: [
    { name: 'id', type: 'INTEGER', primaryKey: true },
    { name: 'fullname', type: 'TEXT' },
    { name: 'profileimageurl', type: 'TEXT' },
    { name: 'profile', type: 'TEXT' },
  ],
};

export interface CoreUserRow {
  readonly id: number;
  readonly fullname: string | null;
  readonly profileimageurl: string | null;
  /** JSON. */
  readonly profile: string | null;
}
