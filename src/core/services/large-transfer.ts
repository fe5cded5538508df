const MEGABYTE = 1024 * 1024;
/** In bytes. */
const LARGE = { unlimited: 20 * MEGABYTE, limited: 2 * MEGABYTE };

/**
 * Bytes of a file that the app takes from another server than the site's. Any text can name one, and nobody is asked
 * before it comes: so it is never a large one.
 */
export const LARGEST_OF_OTHERS = LARGE.unlimited;

/** Bytes that all of them may take in one account: a text can name thousands. */
export const MOST_OF_OTHERS = 25 * LARGEST_OF_OTHERS;

/** Whether the user is asked before so many bytes are sent or fetched. */
export function isLargeTransfer(bytes: number, isNetworkLimited: boolean): boolean {
  return bytes >= (isNetworkLimited ? LARGE.limited : LARGE.unlimited);
}
