/*
 * Checks a user's changes to their own profile and writes them to the account only when nothing is
 * wrong. Names and e-mail address are trimmed first, so the checks see exactly what would be
 * stored. Phone and postal address go to custom fields instead, and are dropped when the account
 * has no such field.
 */
import type { SiteAnswer, SiteArgs } from '@contract/functions';
import type { Account } from '../records/accounts';
import type { SiteState } from '../state';
import { findEmailProblem } from './emails';
import { plainPhone } from './phone-codes';

type Edit = 'core_user_update_profile';

/** Changes what users may change themselves. What is missing stays. */
export function updateProfile(site: SiteState, account: Account, args: SiteArgs<Edit>): SiteAnswer<Edit> {
  const { firstname, lastname, email, city } = { ...account, ...args };
  const values = { firstname: firstname.trim(), lastname: lastname.trim(), email: email.trim(), city };
  const problem = findProblem(site, account, { ...args, ...values });
  if (problem) {
    return { success: false, message: problem };
  }
  // Reached only after the checks pass, so a refused form leaves the account as it was.
  Object.assign(account, values);
  setField(account, 'Contact', args.phone?.trim());
  setField(account, 'Address', args.address);
  return { success: true, message: 'Your profile was updated.' };
}

function findProblem(
  site: SiteState,
  account: Account,
  { firstname, lastname, email, phone }: SiteArgs<Edit> & { readonly email: string },
): string | undefined {
  if (!firstname || !lastname) {
    return 'Please tell us your first and last name.';
  }
  // A missing phone is fine, but one like ' - ' has nothing left after `plainPhone` and is
  // refused.
  const isWrong = phone !== undefined && !plainPhone(phone);
  return findEmailProblem(site, email, account) ?? (isWrong ? 'This is no phone number.' : undefined);
}

/** The site decides which fields its profiles have. */
function setField({ customfields }: Account, name: string, value?: string): void {
  const field = customfields.find(({ shortname }) => shortname === name);
  if (field && value !== undefined) {
    field.value = value;
  }
}
