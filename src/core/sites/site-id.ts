import { loadCode } from '@platform/load-code';

/**
 * The id of an account: the MD5 digest of site address and user name, each character taken as one byte. It names its place on
 * this device, and does not tell who the user is: names change, and others get them later.
 */
export async function createSiteId(siteUrl: string, username: string): Promise<string> {
  const { md5 } = await loadCode(() => import('js-md5'));
  const text = siteUrl + username;
  return md5(Uint8Array.from({ length: text.length }, (_, index) => text.charCodeAt(index)));
}
