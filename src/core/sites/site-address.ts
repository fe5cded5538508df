import { nameKeylessAtSite } from '@platform/files/keyless-address';

/** As they stand in plain text, in HTML, and in JSON of both. */
const FILE_ADDRESSES = /\/pluginfile\.php[^\s"<>]*/g;
const NEXT = '&amp;|&(?![#\\w]+;)';
const KEYS = new RegExp(`(\\?|${NEXT})(?:(?:key|token)=[\\w%*+.~-]*(${NEXT})?)+`, 'g');

/** Whether the address lies below the other one: same origin, and whole parts of the path. */
export function isAddressBelow(address: string, base: string): boolean {
  if (!URL.canParse(address) || !URL.canParse(base)) {
    return false;
  }
  const { origin, pathname } = new URL(address);
  const top = new URL(base);
  return origin === top.origin && `${pathname}/`.startsWith(`${top.pathname.replace(/\/$/, '')}/`);
}

export function isSameAddress(one: string, other: string): boolean {
  return isAddressBelow(one, other) && isAddressBelow(other, one);
}

/** Whether the site gives out the file at this address, to its users only. */
export function isFileOf(siteUrl: string, address: string): boolean {
  return isAddressBelow(address, `${siteUrl}/pluginfile.php`);
}

/** Adds the key with which the site gives out a file where no header can be sent. Other addresses stay as they are. */
export function addFileKey(address: string, siteUrl: string, key: string): string {
  if (!key || !isFileOf(siteUrl, address)) {
    return address;
  }
  const file = new URL(address);
  file.searchParams.set('key', key);
  return file.href;
}

/**
 * The text with its addresses of files as the site gives them, without what they tell of whoever copied them: with that,
 * others would get all their files.
 */
export function removeFileKeys(text: string): string {
  return nameKeylessAtSite(text).replace(FILE_ADDRESSES, (address) =>
    address.replace(KEYS, (_, before: string, after = '') => (before === '?' && after ? before : after)),
  );
}
