import type { UnixSeconds } from '@contract/common';

export interface PrivateMessage {
  id: number;
  useridfrom: number;
  useridto: number;
  /** As typed. */
  text: string;
  timecreated: UnixSeconds;
  /** 0: not yet. */
  timeread: UnixSeconds;
  /** Those of the two who have deleted it, each for themselves. */
  deletedby: number[];
}

/** What a user has decided about another one. */
export interface Acquaintance {
  userid: number;
  otherid: number;
  isContact: boolean;
  /** A blocked contact counts as a contact again once nothing blocks them. */
  isBlocked: boolean;
}

export interface MessageRecords {
  messages: PrivateMessage[];
  acquaintances: Acquaintance[];
}
