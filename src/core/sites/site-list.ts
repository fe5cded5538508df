/*
 * Turns stored rows of sites into entries for a list, and gives the order in which to show them.
 */
import type { SiteInfo } from '@contract/site';
import type { CoreSiteListEntry, CoreSiteRow } from './sites.records';

export function createListEntry({ id, siteUrl, info }: CoreSiteRow): CoreSiteListEntry {
  // A row without `info` gets empty texts, so that sorting by name still has a string to work on.
  const { fullname = '', sitename = '', userpictureurl = '' }: Partial<SiteInfo> = info ? JSON.parse(info) : {};
  return { id, siteUrl, fullName: fullname, siteName: sitename, avatar: userpictureurl };
}

/** By address without its scheme, then by the user's name. */
export function compareListEntries(a: CoreSiteListEntry, b: CoreSiteListEntry): number {
  // Names decide only between equal addresses, as with two users of one site.
  return sortAddress(a).localeCompare(sortAddress(b)) || sortName(a).localeCompare(sortName(b));
}

function sortAddress({ siteUrl }: CoreSiteListEntry): string {
  return siteUrl.replace(/^https?:\/\//, '').toLowerCase();
}

function sortName({ fullName }: CoreSiteListEntry): string {
  return fullName.toLowerCase().trim();
}
