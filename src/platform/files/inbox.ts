/** Where the system sends what the user shares with the app. The manifest names it, too. */
export const SHARE_TARGET = '/share';

/** Parameter of the address at which the app opens then: "all", or "some" when a file was lost on the way. */
export const HANDED_OVER = 'files';

/** The files wait here, each in a folder of its own, whose names are in the order in which they came. */
export const INBOX = 'inbox';

/** Any web page can send files there as other apps do. So what waits must not fill the device, however much they send. */
const MOST_FILES = 100;
const MOST_BYTES = 2 * 1024 ** 3;

/** Whether all of them may wait at the same time. */
export function mayWait(files: readonly Pick<File, 'size'>[]): boolean {
  return files.length <= MOST_FILES && files.reduce((sum, { size }) => sum + size, 0) <= MOST_BYTES;
}
