/** Below it the service worker serves the files that are kept on this device. */
const LOCAL_FILES = '/files/';

/** Whether the address is that of a file on this device. It begins with "http" too, as those of the site do. */
export function isLocalFile(address: string): boolean {
  const { origin, pathname } = new URL(address, location.origin);
  return origin === location.origin && pathname.startsWith(LOCAL_FILES);
}

/** The address at which pages get the file of this path. */
export function toLocalAddress(path: string): string {
  return location.origin + LOCAL_FILES + path.split('/').map(encodeURIComponent).join('/');
}

/** The path of the file at a local address. */
export function toLocalPath(address: string): string {
  return decodeURIComponent(new URL(address, location.origin).pathname.slice(LOCAL_FILES.length));
}
