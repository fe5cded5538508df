import { refuse } from '../failure';
import type { Account, PhoneCode } from '../records/accounts';
import type { SiteState } from '../state';
import { send } from './outbox';

const CODE_SECONDS = 600;
const MAXIMUM_FAILURES = 5;

/** The text is for the user. */
export class CodeRefused extends Error {}

/** The phone number that the account was made with, or nothing. */
export function phoneOf({ customfields }: Account): string {
  return customfields.find(({ shortname }) => shortname === 'Contact')?.value ?? '';
}

/** People write the same number with and without spaces. */
export function plainPhone(phone: string): string {
  return phone.replace(/[^\d+]/g, '');
}

export function findByPhone({ records }: SiteState, phone: string, confirmed: boolean): Account[] {
  const plain = plainPhone(phone);
  return records.accounts.filter(
    (account) => !account.deleted && account.confirmed === confirmed && plain && plainPhone(phoneOf(account)) === plain,
  );
}

/**
 * A new code takes the place of the one that the phone got before. The wrong tries still count, or codes could be guessed
 * for as long as one likes.
 */
export function sendPhoneCode(site: SiteState, account: Account): void {
  const { records, settings } = site;
  const phone = plainPhone(phoneOf(account));
  const known = records.phoneCodes.find((other) => other.phone === phone && other.expires >= site.now());
  const failures = known?.failures ?? 0;
  if (failures >= MAXIMUM_FAILURES) {
    refuse('nopermission', 'There were too many wrong codes. Please wait ten minutes, then ask for a new one.');
  }
  const code = String(crypto.getRandomValues(new Uint32Array(1))[0] % 1_000_000).padStart(6, '0');
  records.phoneCodes = records.phoneCodes.filter((other) => other.phone !== phone);
  records.phoneCodes.push({ phone, code, userid: account.id, failures, expires: site.now() + CODE_SECONDS });
  send(site, phoneOf(account), `${code} is your code for ${settings.sitename}.`, code);
}

/** Gives whose code it is. That does not use it up. */
export function checkPhoneCode(site: SiteState, phone: string, code: string): Account {
  const sent = site.records.phoneCodes.find((candidate) => candidate.phone === plainPhone(phone));
  const account = sent && sent.expires >= site.now() && site.account(sent.userid);
  if (!account) {
    throw new CodeRefused('This code is no longer valid. Please ask for a new one.');
  }
  if (sent.failures < MAXIMUM_FAILURES && sent.code === code.trim()) {
    return account;
  }
  throw new CodeRefused(countFailure(sent));
}

export function usePhoneCode({ records }: SiteState, account: Account): void {
  records.phoneCodes = records.phoneCodes.filter(({ userid }) => userid !== account.id);
}

function countFailure(sent: PhoneCode): string {
  sent.failures++;
  return sent.failures < MAXIMUM_FAILURES
    ? 'That is not the code we sent you. Please look again.'
    : 'That was one try too many. Please wait ten minutes, then ask for a new code.';
}
