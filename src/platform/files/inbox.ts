/** Where the system sends what the user shares with the app. The manifest names it, too. */
export const SHARE_TARGET = '/share';

/** Parameter of the address at which the app opens then: "all", or "some" when a file was lost on the way. */
export const HANDED_OVER = 'files';

/** The files wait here, each in a folder of its own, whose names are in the order in which they came. */
export const INBOX = 'inbox';
