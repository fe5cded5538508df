import type { Account } from '../records/accounts';
import type { SiteState } from '../state';

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** Says why the address will not do for the owner, or for a new account. */
export function findEmailProblem({ records }: SiteState, email: string, owner?: Account): string | undefined {
  if (!EMAIL.test(email)) {
    return 'This is no e-mail address.';
  }
  const isTaken = records.accounts.some(
    (account) => account !== owner && account.email.toLowerCase() === email.toLowerCase(),
  );
  return isTaken ? 'There is an account with this e-mail address already.' : undefined;
}
