/**
 * Addresses below it come from outside the app: from a link, from a browser window in which the user signed in, with files
 * that another app hands over, or from a notification.
 */
export const ENTRANCE = '/open';

/** Parameter of the address: the tag of the notification that the user tapped. */
export const TAPPED_NOTIFICATION = 'notification';

/** Names the lock of the tab that owns the databases, and the channel on which all tabs speak. */
export const TABS = 'databases';

export type TabMessage =
  | { readonly type: 'hand over' }
  | { readonly type: 'open'; readonly address: string }
  | { readonly type: 'opened'; readonly address: string };
