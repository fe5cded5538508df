import type { UnixSeconds } from '@contract/common';
import type { PushDevice } from '@contract/notifications';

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

/** What a user has decided, by the name that the app sends. The site has a default for everything else. */
export interface Preference {
  userid: number;
  name: string;
  value: string;
}

/** One installation of the app, with one of its accounts. */
export interface Device extends PushDevice {
  id: number;
  userid: number;
  /** Whether the user wants to hear of news there. */
  enable: boolean;
}
