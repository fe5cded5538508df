/*
 * Types the one call that lists a user's badges; `courseid` and `userid` are both required, so a
 * caller states the scope each time.
 */
import type { PlainText, UnixSeconds } from './common';

export interface Badge {
  uniquehash: string;
  name: PlainText;
  description: string;
  badgeurl: string;
  dateissued: UnixSeconds;
  dateexpire: UnixSeconds;
  issuername: string;
  issuercontact: string;
  courseid: number;
}

export interface BadgeFunctions {
  /** `courseid` 0: the whole site. */
  core_badge_get_badges: { args: { courseid: number; userid: number }; answer: { badges: Badge[] } };
}
