/*
 * Keeps the keys behind mailed addresses in `records.mailKeys`. Finding a key does not spend it,
 * so whoever acts on one must also call `useMailKey`.
 */
import type { Account, MailKey } from '../records/accounts';
import { secret, take } from '../sign-in';
import type { SiteState } from '../state';

const KEY_SECONDS = 24 * 60 * 60;

/** The address of a page that does this for the account, once. */
export function makeMailAddress(
  site: SiteState,
  { id }: Account,
  purpose: MailKey['purpose'],
  redirect?: string,
): string {
  const key = secret();
  site.records.mailKeys.push({ key, userid: id, purpose, redirect, expires: site.now() + KEY_SECONDS });
  return `${site.address}/login/${purpose}?key=${key}`;
}

/**
 * A key fits its own purpose only: one made for 'confirm' is not found for 'password'. It still
 * counts in the very second in which it expires.
 */
export function findMailKey(site: SiteState, purpose: MailKey['purpose'], key = ''): MailKey | undefined {
  return site.records.mailKeys.find(
    (candidate) => candidate.key === key && candidate.purpose === purpose && candidate.expires >= site.now(),
  );
}

export function useMailKey({ records }: SiteState, key: MailKey): void {
  take(records.mailKeys, (candidate) => candidate === key);
}
