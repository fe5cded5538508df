/** Whether the address lies below the other one: same origin, and whole parts of the path. */
export function isAddressBelow(address: string, base: string): boolean {
  if (!URL.canParse(address) || !URL.canParse(base)) {
    return false;
  }
  const { origin, pathname } = new URL(address);
  const top = new URL(base);
  return origin === top.origin && `${pathname}/`.startsWith(`${top.pathname.replace(/\/$/, '')}/`);
}

/** Adds the key with which the site gives out a file where no header can be sent. Other addresses stay as they are. */
export function addFileKey(address: string, siteUrl: string, key: string): string {
  if (!key || !isAddressBelow(address, `${siteUrl}/pluginfile.php`)) {
    return address;
  }
  const file = new URL(address);
  file.searchParams.set('key', key);
  return file.href;
}
