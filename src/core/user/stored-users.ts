import type { CoreDatabase } from '@core/services/database';
import type { CoreUserFace, CoreUserProfile } from './user.records';
import { type CoreUserRow, USERS } from './users.table';

/** Of a person whom the device knows from a list alone. */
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

/** What lists tell of people. Whose profile is here is known better. */
export async function storeFaces(database: CoreDatabase, faces: readonly CoreUserFace[]): Promise<void> {
  const sql = 'insert or ignore into users (id, fullname, profileimageurl) values (?, ?, ?)';
  await database.batch(faces.map(({ id, fullname, profileimageurl }) => [sql, [id, fullname, profileimageurl]]));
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
