import type { UnixSeconds } from '@contract/common';

/** What one user was told. */
export interface Notification {
  id: number;
  /** Who was told. */
  userid: number;
  /** Whose doing it was. */
  useridfrom: number;
  courseid: number;
  /** Markup. */
  text: string;
  /** Address of what it is about. */
  url: string;
  timecreated: UnixSeconds;
  /** 0: not yet. */
  timeread: UnixSeconds;
}
