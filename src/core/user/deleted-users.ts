import { inject } from '@angular/core';
import { CoreUserProvider } from './user.service';

/** What the site was asked when it said that a user is no longer there. */
type Params = Readonly<Record<string, unknown>>;

/** Forgets the copy of that user. */
export async function forgetDeletedUser(siteId: string, params: Params): Promise<void> {
  const users = inject(CoreUserProvider);
  const id = Number(findUserId(params));
  if (id > 0) {
    await users.deleteStoredUser(id, siteId);
  }
}

/** Each function names the user in its own way. */
function findUserId({ userid, userids, field, values, userlist }: Params): unknown {
  if (userid) {
    return userid;
  }
  if (Array.isArray(userids)) {
    return userids[0];
  }
  if (field === 'id' && Array.isArray(values) && values.length) {
    return values[0];
  }
  return Array.isArray(userlist) ? userlist[0]?.userid : undefined;
}
