import type { SiteAnswer, SiteArgs } from '@contract/functions';
import type { Account } from '../records/accounts';
import type { SiteState } from '../state';
import { findEmailProblem } from './emails';
import { plainPhone } from './phone-codes';

type Edit = 'core_user_update_profile';

/** Changes what users may change themselves. */
export function updateProfile(site: SiteState, account: Account, args: SiteArgs<Edit>): SiteAnswer<Edit> {
  const [firstname, lastname, email] = [args.firstname, args.lastname, args.email].map((value) => value.trim());
  const problem = findProblem(site, account, { ...args, firstname, lastname, email });
  if (problem) {
    return { success: false, message: problem };
  }
  Object.assign(account, { firstname, lastname, email, city: args.city });
  setField(account, 'Contact', args.phone.trim());
  setField(account, 'Address', args.address);
  return { success: true, message: 'Your profile was updated.' };
}

function findProblem(site: SiteState, account: Account, args: SiteArgs<Edit>): string | undefined {
  if (!args.firstname || !args.lastname) {
    return 'Please tell us your first and last name.';
  }
  return (
    findEmailProblem(site, args.email, account) ?? (plainPhone(args.phone) ? undefined : 'This is no phone number.')
  );
}

/** The site decides which fields its profiles have. */
function setField({ customfields }: Account, name: string, value: string): void {
  const field = customfields.find(({ shortname }) => shortname === name);
  if (field) {
    field.value = value;
  }
}
