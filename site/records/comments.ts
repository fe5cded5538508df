import type { UnixSeconds } from '@contract/common';

export interface Comment {
  id: number;
  moduleid: number;
  component: string;
  area: string;
  itemid: number;
  /** Whose work the item is, when only that learner and the teachers may read what is said about it. */
  learnerid?: number;
  /** The author. */
  userid: number;
  text: string;
  timecreated: UnixSeconds;
}
