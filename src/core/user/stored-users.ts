import type { CoreDatabase } from '@core/services/database';
import type { CoreUserProfile } from './user.records';
import { type CoreUserRow, USERS } from './users.table';

/** What the previous app did not keep of a person. */
const UNKNOWN: Omit<CoreUserProfile, 'id' | 'fullname' | 'profileimageurl'> = {
  email: '',
  phone1: '',
  phone2: '',
  address: '',
  city: '',
  country: '',
  url: '',
  interests: '',
  description: '',
  roles: [],
  customfields: [],
};

export async function findStoredUser(database: CoreDatabase, id: number): Promise<CoreUserProfile | undefined> {
  const [row] = await database.getRecords<CoreUserRow>(USERS.name, { id });
  if (row?.profile) {
    return JSON.parse(row.profile);
  }
  return row?.fullname
    ? { ...UNKNOWN, id, fullname: row.fullname, profileimageurl: row.profileimageurl ?? '' }
    : undefined;
}

/** Without their roles, which are those of the course in which they were seen. */
export async function storeUsers(database: CoreDatabase, users: readonly CoreUserProfile[]): Promise<void> {
  await database.insertRecords(
    USERS.name,
    users.map((user) => {
      const { id, fullname, profileimageurl } = user;
      return { id, fullname, profileimageurl, profile: JSON.stringify({ ...user, roles: [] }) };
    }),
  );
}
