const MEGABYTE = 1024 * 1024;
/** In bytes. */
const LARGE = { unlimited: 20 * MEGABYTE, limited: 2 * MEGABYTE };

/** Whether the user is asked before so many bytes are sent or fetched. */
export function isLargeTransfer(bytes: number, isNetworkLimited: boolean): boolean {
  return bytes >= (isNetworkLimited ? LARGE.limited : LARGE.unlimited);
}
