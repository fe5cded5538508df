/** Where the system sends what the user shares with the app. The manifest names it, too. */
export const SHARE_TARGET = '/share';

/** Parameter of the address at which the app opens then: "all", or "some" when a file was lost on the way. */
export const HANDED_OVER = 'files';

/**
 * What visitors share waits here, each file in a folder of its own, whose names begin with the time and are in the order in
 * which they came.
 */
export const INBOX = 'inbox';

/** What is shared while an account is open lies with it: nobody else finds it, and it goes with the account. */
export function inboxOf(siteId: string): string {
  return siteId ? `sites/${siteId}/${INBOX}` : INBOX;
}

/** Any web page can send files there as other apps do. So what waits must not fill the device, however much they send. */
const MOST_FILES = 100;
const MOST_BYTES = 2 * 1024 ** 3;

/** Whether all of them may wait at the same time. */
export function mayWait(files: readonly Pick<File, 'size'>[]): boolean {
  return files.length <= MOST_FILES && files.reduce((sum, { size }) => sum + size, 0) <= MOST_BYTES;
}
