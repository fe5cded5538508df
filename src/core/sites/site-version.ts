import type { SiteInfo } from '@contract/site';

export const VALID_VERSION = 1;
export const LEGACY_APP_VERSION = 0;
export const INVALID_VERSION = -1;

/** Whether this app can work with the site, or only one of an earlier generation. */
export function judgeVersion(info?: Partial<SiteInfo>): number {
  const version = parseInt(info?.version ?? '', 10);
  if (!Number.isNaN(version)) {
    return judge(version >= 2016052300, version >= 2012120300);
  }
  const release = readRelease(info);
  // As texts: this is how sites of all generations were told apart so far.
  return release ? judge(release >= '3.1', release >= '2.4') : INVALID_VERSION;
}

/**
 * Whether the site has this release or a later one. Of several, each but the last speaks for its own branch: "3.3.4"
 * and "3.4" mean 3.3.4 and what followed in 3.3, and everything from 3.4 on.
 */
export function isReleaseFrom(info: SiteInfo | undefined, releases: readonly string[]): boolean {
  const release = readRelease(info);
  const branch = release.split('.', 2).join('.');
  return releases.some(
    (from, index) => isAtLeast(release, from) && (index === releases.length - 1 || `${from}.`.startsWith(`${branch}.`)),
  );
}

/** Number by number: 3.10 is later than 3.9. */
function isAtLeast(release: string, from: string): boolean {
  const [numbers, wanted] = [release, from].map((text) => text.split('.').map(Number));
  const place = numbers.findIndex((number, index) => number !== wanted[index]);
  return place < 0 ? numbers.length >= wanted.length : numbers[place] > (wanted[place] ?? -1);
}

function judge(isValid: boolean, isLegacy: boolean): number {
  return isValid ? VALID_VERSION : isLegacy ? LEGACY_APP_VERSION : INVALID_VERSION;
}

function readRelease(info?: Partial<SiteInfo>): string {
  return /^[\d.]*/.exec(info?.release ?? '')?.[0] ?? '';
}
