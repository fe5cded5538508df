import { splitFileName } from '@core/services/file-names';

/** The address without what proves a user to the site, and without a place inside the file. */
export function withoutKeys(address: string): string {
  const url = new URL(address);
  url.searchParams.delete('key');
  url.searchParams.delete('token');
  url.hash = '';
  return url.href;
}

/** The number that stands where the address by which the file is known has another one. */
export function readRevision(address: string, knownAddress: string): number {
  const known = knownAddress.split('/');
  const revision = address.split('/').find((part, index) => part !== known[index]);
  return Number(revision) || 0;
}

/** The file's name in its address. */
export function readName(address: string): string {
  const name = new URL(address).pathname.split('/').at(-1)!;
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** A path without an extension gets that of the file's address. */
export function addExtension(path: string, address: string): string {
  const [, own] = splitFileName(path.split('/').at(-1)!);
  const [, remote] = URL.canParse(address) ? splitFileName(readName(address) || 'file') : [];
  return own ? path : path + (remote ?? '');
}

export async function digest(text: string): Promise<string> {
  const bytes = new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)));
  return Array.from(bytes.subarray(0, 16), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
