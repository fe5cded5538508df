/** Nothing that a text names lies there. */
const NOWHERE = 'nowhere.invalid';

/** The address with the protocol of the app when it names a host and no protocol, as "//a.org/b" does. Others stay. */
export function addProtocol(address: string): string {
  const base = `${location.protocol}//${NOWHERE}`;
  if (URL.canParse(address) || !URL.canParse(address, base)) {
    return address;
  }
  const { host, href } = new URL(address, base);
  return host === NOWHERE ? address : href;
}
