/*
 * Judges and changes passwords, and starts the reset of a forgotten one. A reset finds the account
 * by user name, e-mail address or phone, then sends a proof to its owner: a code by phone, or else
 * a mailed address with a key. The password itself stays as it is until `changePassword` is
 * called.
 */
import type { AuthStatus } from '@contract/accounts';
import type { SiteWarning } from '@contract/common';
import type { Account } from '../records/accounts';
import type { SiteState } from '../state';
import { makeMailAddress } from './mail-keys';
import { send } from './outbox';
import { findByPhone, phoneOf, sendPhoneCode } from './phone-codes';

const NO_LETTER = /[^\p{L}]/u;

/** What `passwordpolicy` of the settings asks. */
export function isStrong(password: string): boolean {
  // Any sign that is not a letter will do, even a space: 'abcdefgh' fails and 'abcdefg1' passes.
  return password.length >= 8 && NO_LETTER.test(password);
}

/** Whoever was signed in with the old password is signed out. */
export function changePassword({ records }: SiteState, account: Account, password: string): void {
  account.password = password;
  records.tokens = records.tokens.filter(({ userid }) => userid !== account.id);
  records.windowSessions = records.windowSessions.filter(({ userid }) => userid !== account.id);
}

/** Sends a code to the account's phone, or a mail when it has none. */
export function startPasswordReset(
  site: SiteState,
  { username, email }: { username: string; email: string },
): AuthStatus & { warnings: SiteWarning[] } {
  // The user name wins when both are given. `item` is both the account's field to compare and the
  // field that the warning points to.
  const item = username ? 'username' : 'email';
  const value = (username || email).trim().toLowerCase();
  // An empty `value` must match nobody, or it would find the first account without an e-mail
  // address.
  const account = site.records.accounts.find(
    (candidate) => !candidate.deleted && value && candidate[item].toLowerCase() === value,
  );
  if (!account) {
    const message = username ? 'There is no account with this user name.' : 'There is no account with this address.';
    return { status: 'dataerror', notice: '', warnings: [{ item, message }] };
  }
  return { ...sendProof(site, account), warnings: [] };
}

export function startPhoneReset(site: SiteState, phone: string): AuthStatus {
  // Only confirmed accounts count. With two matches it is unclear whose password is meant, so no
  // code is sent.
  const [account, another] = findByPhone(site, phone, true);
  if (!account) {
    return { status: 'phoneunknown', notice: 'There is no account with this phone number.' };
  }
  if (another) {
    return { status: 'phoneshared', notice: 'Several accounts have this number. Please search by user name.' };
  }
  sendPhoneCode(site, account);
  return { status: 'phonenofound', notice: 'We sent you a code.' };
}

function sendProof(site: SiteState, account: Account): AuthStatus {
  if (!account.confirmed) {
    return { status: 'usererror', notice: 'This account is not confirmed yet. Please confirm it first.' };
  }
  // The phone comes first, so an account with both a phone and an e-mail address gets no mail.
  if (phoneOf(account)) {
    sendPhoneCode(site, account);
    return { status: 'smssent', notice: phoneOf(account) };
  }
  if (!account.email) {
    const notice = `We do not know how to reach you. Please ask the ${site.settings.supportname}.`;
    return { status: 'emailpasswordconfirmnoemail', notice };
  }
  const address = makeMailAddress(site, account, 'password');
  send(site, account.email, `Hello ${account.firstname}, choose a new password here: ${address}`);
  return { status: 'emailpasswordconfirmsent', notice: 'We sent you a mail. It tells you what to do next.' };
}
