/*
 * Rules that decide whether an account may read a stored file; they share one signature, so a
 * caller can hold any of them as a MayRead.
 */
import { mayOpen, mayVisit } from './course-access';
import { moduleContext, userContext } from './files';
import type { Account } from './records/accounts';
import type { StoredFile } from './records/files';
import type { SiteState } from './state';

export type MayRead = (account: Account | undefined, file: StoredFile, site: SiteState) => boolean;

export const everyone: MayRead = () => true;
export const users: MayRead = (account) => account !== undefined;
export const owner: MayRead = (account, file) => account !== undefined && file.contextid === userContext(account.id);
/** Those who may open the activity. */
export const learners: MayRead = (account, { contextid }, site) => {
  // Works the context id back to its module: context 30005 finds module 5. A context that belongs
  // to no module finds nothing, and the answer is false.
  const module = site.records.modules.find(({ id }) => moduleContext(id) === contextid);
  const course = site.records.courses.find(({ id }) => id === module?.courseid);
  const visitor = account && { site, account };
  return !!visitor && !!module && !!course && mayVisit(visitor, course) && mayOpen(visitor, module);
};
