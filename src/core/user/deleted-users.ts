import { inject } from '@angular/core';
import { CoreUserProvider } from './user.service';

/** Data of `USER_DELETED`: what the site was asked when it said so. */
export interface CoreUserDeletion {
  readonly siteId: string;
  readonly params: Readonly<Record<string, unknown>>;
}

/** Forgets the copy of a user who is no longer there. */
export async function forgetDeletedUser({ siteId, params }: CoreUserDeletion): Promise<void> {
  const users = inject(CoreUserProvider);
  const id = Number(findUserId(params));
  if (id > 0) {
    await users.deleteStoredUser(id, siteId);
  }
}

/** Each function names the user in its own way. */
function findUserId({ userid, userids, field, values, userlist }: CoreUserDeletion['params']): unknown {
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
