import { toLocalAddress } from './local-address';

const PLACE = 'at-site';
/** A digest or a UUID. */
const NAME = '([\\w-]+)';
const START = `/files/sites/${NAME}/${PLACE}/${NAME}/([\\w.%-]+)`;

/** What the service worker asks the app. The answer is the address at which the site gives the file out. */
export interface KeylessRequest {
  readonly keyless: string;
}

/**
 * Where pages get a file that its site has, without the key that the site wants to see: whatever stands in a page, its user
 * can share.
 *
 * @param secret keeps texts, which anybody can write, from naming such a file
 */
export function toKeylessAddress(siteId: string, secret: string, address: string): string {
  const { origin, pathname, search, hash } = new URL(address);
  const start = toLocalAddress(`sites/${siteId}/${PLACE}/${secret}`);
  return `${start}/${encodeURIComponent(origin)}${pathname}${search}${hash}`;
}

/** Whose file it is and who has given its address away; nothing for any other address. */
export function readKeylessAddress(address: string): { siteId: string; secret: string } | undefined {
  const [, siteId, secret] = new RegExp(`^${location.origin}${START}`).exec(address) ?? [];
  return siteId ? { siteId, secret } : undefined;
}

/** The text with the addresses of the site in place of these. */
export function nameKeylessAtSite(text: string): string {
  return text.replace(new RegExp(location.origin + START, 'g'), (...[, , , origin]: string[]) =>
    decodeURIComponent(origin),
  );
}
