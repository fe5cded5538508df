/*
 * Turns the planned talks into stored messages, dated backwards from the given time. seedTalk lays
 * out one talk, and seedMessages merges them, sorts by time and numbers them last, so that ids
 * rise with time.
 */
import type { UnixSeconds } from '@contract/common';
import type { MessageRecords } from './records';
import { CONTACTS, TALKS, type Talk } from './talks';

const MINUTE = 60;
const HOUR = 60 * MINUTE;

export function seedMessages(now: UnixSeconds): MessageRecords {
  const messages = TALKS.flatMap((talk) => seedTalk(talk, now)).sort(
    (one, other) => one.timecreated - other.timecreated,
  );
  return {
    messages: messages.map((message, index) => ({ id: index + 1, ...message })),
    acquaintances: Object.entries(CONTACTS).flatMap(([userid, others]) =>
      others.map((otherid) => ({ userid: Number(userid), otherid, isContact: true, isBlocked: false })),
    ),
  };
}

function seedTalk({ between: [one, other], chats, unread = 0 }: Talk, now: UnixSeconds) {
  // Hours count back and lines count forward: the third line of a chat 3 hours ago gets now -
  // 10800 + 240.
  const lines = chats.flatMap(([hoursAgo, said]) =>
    said.map(([useridfrom, text], index) => ({ useridfrom, text, at: now - hoursAgo * HOUR + index * 2 * MINUTE })),
  );
  // The index now runs through the whole talk: with 6 lines and unread 1, index 5 alone keeps
  // timeread 0.
  return lines.map(({ useridfrom, text, at: timecreated }, index) => ({
    useridfrom,
    useridto: useridfrom === one ? other : one,
    text,
    timecreated,
    timeread: index < lines.length - unread ? timecreated + MINUTE : 0,
    deletedby: [],
  }));
}
