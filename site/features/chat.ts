/*
 * Keeps chat rooms in which people enter, write, beep each other and leave. Each entry makes a
 * session, and a person is there while at least one of their sessions lasts. No timer ends
 * sessions: each entry, and each request with a session id, first sends away those silent too long
 * and writes their `exit` lines. Asking for messages thus also keeps the asker present. The next
 * weekly session is computed from one stored date.
 */
import type { Chat, ChatMessage } from '@contract/chat';
import type { UnixSeconds } from '@contract/common';
import { listsActivities, logsViews } from '../activities';
import { openActivity } from '../course-access';
import { refuse } from '../failure';
import { type UserCall, id, text } from '../functions/define';
import type { Module } from '../records/courses';
import type { School } from '../seed/courses';
import { CHLOE, LENA, MARTA, SAMIR } from '../seed/course-plans';
import type { SiteState } from '../state';
import type { KeepingFeature } from './feature';

/**
 * `chattime` is one session to count from, possibly long past; `nextSession` moves it on for the
 * answers.
 */
interface StoredChat extends Pick<Chat, 'chattime' | 'schedule'> {
  instance: number;
}

interface StoredMessage extends ChatMessage {
  instance: number;
}

/** Somebody in the room, on one device. */
interface Session {
  id: string;
  instance: number;
  userid: number;
  /** When it last asked for messages or wrote one. */
  lastseen: UnixSeconds;
}

/**
 * Messages have to stay in the order of their ids, because `addMessage` derives the next id from
 * the last entry.
 */
interface ChatRecords {
  chats: StoredChat[];
  chatMessages: StoredMessage[];
  chatSessions: Session[];
}

interface Plan {
  /** Missing: the course has the activity already. */
  section?: string;
  name: string;
  about?: string;
  /** Days since the last weekly session, and its hour; missing when people come as they like. */
  last?: readonly [days: number, hour: number];
  /** What was written in the last sessions, each line with its minutes after the session began. */
  talks: readonly (readonly (readonly [minutes: number, userid: number, message: string])[])[];
}

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const WEEK = 7 * DAY;
/** Seconds between two sessions, by `schedule`; the others are held once. */
const REPEATED: Readonly<Record<number, number>> = { 2: DAY, 3: WEEK };
const WEEKLY = 3;
/** Whoever asks for nothing this long, in seconds, has left. Browsers let pages out of sight ask once a minute. */
const SILENCE = 90;
/**
 * In `PLANS` a line with just this text becomes a system line; the same word typed by a user stays
 * an ordinary message.
 */
const [ENTER, EXIT] = ['enter', 'exit'];

const PLANS: readonly Plan[] = [
  {
    name: 'Ask the ranger',
    last: [1, 16],
    talks: [
      [
        [0, MARTA, ENTER],
        [1, LENA, ENTER],
        [2, MARTA, 'Mr Reed sits next to me, and I type for him. Who goes first?'],
        [3, LENA, 'Does the heron sleep standing up?'],
        [5, MARTA, 'He does, on one leg. He wakes up when a twig breaks, so come in socks.'],
        [6, LENA, EXIT],
        [6, MARTA, EXIT],
      ],
      [
        [0, MARTA, ENTER],
        [0, SAMIR, ENTER],
        [1, CHLOE, ENTER],
        [2, SAMIR, 'How deep is the pond in the middle?'],
        [3, MARTA, 'Two metres ten. Please do not check.'],
        [4, CHLOE, 'I saw something blue at the old bridge, and it was <em>very</em> fast.'],
        [6, MARTA, 'That was the kingfisher!<br>Write down the time. He keeps to it better than our bus.'],
        [7, SAMIR, EXIT],
        [7, CHLOE, EXIT],
        [8, MARTA, EXIT],
      ],
    ],
  },
  {
    section: 'This month',
    name: 'How far are you?',
    about: '<p>Say which page you are on. No endings, please.</p>',
    talks: [],
  },
];

export const chatFeature: KeepingFeature<ChatRecords> = {
  functions: {
    mod_chat_get_chats_by_courses: listsActivities('chat', 'chats', (_activity, { site }, module) =>
      nextSession(site, module),
    ),

    mod_chat_start_session: {
      params: { chatid: id },
      answer({ chatid }, call) {
        const { site, account } = call;
        const { instance } = openActivity(call, 'chat', chatid);
        // Comes before the check below, so somebody whose old session ran out gets an `exit` line
        // and then a new `enter`.
        sendAwaySilent(site);
        const session = { id: crypto.randomUUID(), instance, userid: account.id, lastseen: site.now() };
        // Checked before the push, else the new session itself would count as being there and no
        // `enter` would be written.
        if (!isThere(site, session)) {
          addMessage(site, session, { system: 1, message: ENTER }, site.now());
        }
        site.records.chatSessions.push(session);
        return { sessionid: session.id };
      },
    },

    mod_chat_get_messages: {
      params: { sessionid: text, lasttime: id },
      answer({ sessionid, lasttime }, call) {
        const { instance } = findSession(call, sessionid);
        // Strictly later than `lasttime`, so the line that gave this time is not sent again. With
        // nothing new, `chatnewlasttime` is undefined.
        const messages = call.site.records.chatMessages
          .filter((message) => message.instance === instance && message.timestamp > lasttime)
          .map(({ id, userid, system, message, timestamp }) => ({ id, userid, system, message, timestamp }));
        return { messages, chatnewlasttime: messages.at(-1)?.timestamp };
      },
    },

    mod_chat_add_message: {
      params: { sessionid: text, message: text, beepid: id },
      answer({ sessionid, message, beepid }, call) {
        const session = findSession(call, sessionid);
        // `findSession` has just sent away the silent, so this sees who is there now. A `beepid`
        // of 0 means no beep.
        if (beepid && !isThere(call.site, { instance: session.instance, userid: beepid })) {
          refuse('invalidvalue', 'Nobody hears that: they have left the chat.');
        }
        if (!beepid && !message.trim()) {
          refuse('invalidvalue', 'Please write something first.');
        }
        // A beep replaces the text: with `beepid` 5 the line reads `beep 5`, whatever `message`
        // holds.
        const written = { system: 0, message: beepid ? `beep ${beepid}` : message } as const;
        return { messageid: addMessage(call.site, session, written, call.site.now()).id };
      },
    },

    mod_chat_get_users: {
      params: { sessionid: text },
      answer({ sessionid }, call) {
        const { site } = call;
        const { instance } = findSession(call, sessionid);
        const present = site.records.chatSessions.filter((session) => session.instance === instance);
        // Somebody with two devices has two sessions but is listed once.
        const userids = new Set(present.map(({ userid }) => userid));
        return { users: [...userids].flatMap((userid) => site.account(userid) ?? []).map((one) => site.personOf(one)) };
      },
    },

    mod_chat_log_view: logsViews('chat', 'chatid'),
  },

  dates: {
    chat(site, module) {
      const { chattime, schedule } = nextSession(site, module);
      return [{ type: 'session', time: schedule ? chattime : 0 }];
    },
  },

  seed(school) {
    const records: ChatRecords = { chats: [], chatMessages: [], chatSessions: [] };
    PLANS.forEach((plan) => addChat(school, records, plan));
    return records;
  },
};

function addChat(school: School, { chats, chatMessages }: ChatRecords, { section, name, about, last, talks }: Plan) {
  const { instance } = section
    ? school.addLesson(school.findSection(section), { type: 'chat', name, about })
    : school.findLesson(name);
  const today = school.now - (school.now % DAY);
  // For `[1, 16]` this is today - 86400 + 57600 = today - 28800, which is yesterday at 16:00 UTC.
  const chattime = last ? today - last[0] * DAY + last[1] * HOUR : 0;
  chats.push({ instance, chattime, schedule: last ? WEEKLY : 0 });
  talks.forEach((talk, index) => {
    // The last talk began at `chattime` and each one before it a week earlier: of two talks, index
    // 0 gets `chattime - WEEK`. A plan with talks therefore needs `last`.
    const began = chattime - (talks.length - 1 - index) * WEEK;
    for (const [minutes, userid, message] of talk) {
      const system = message === ENTER || message === EXIT ? 1 : 0;
      const timestamp = began + minutes * MINUTE;
      chatMessages.push({ id: chatMessages.length + 1, instance, userid, system, message, timestamp });
    }
  });
}

/**
 * Counts the intervals since the stored time and rounds up: a weekly session of 10 days ago gives
 * ceil(10 / 7) = 2, so the next is 4 days from now. At the very second of a session it still gives
 * that one. A stored time in the future is kept, as is that of a chat that does not repeat.
 */
function nextSession(site: SiteState, { instance }: Module): Pick<Chat, 'chattime' | 'schedule'> {
  const { chattime, schedule } = site.records.chats.find((chat) => chat.instance === instance)!;
  const interval = REPEATED[schedule];
  const passed = interval ? Math.max(0, Math.ceil((site.now() - chattime) / interval)) : 0;
  return { chattime: chattime + passed * (interval ?? 0), schedule };
}

/** The user's own session, while it lasts and the room is open to them. */
function findSession(call: UserCall, sessionid: string): Session {
  const { site, account } = call;
  // Comes first, so a session whose time is over is not found even if its owner is the first to
  // ask again.
  sendAwaySilent(site);
  const session = site.records.chatSessions.find(({ id, userid }) => id === sessionid && userid === account.id);
  if (!session) {
    refuse('notfound', 'You have left this chat.');
  }
  // Access may have ended since the user entered, so it is checked at each call, and only then is
  // the session renewed.
  openActivity(call, 'chat', session.instance);
  session.lastseen = site.now();
  return session;
}

function isThere({ records }: SiteState, { instance, userid }: Pick<Session, 'instance' | 'userid'>): boolean {
  return records.chatSessions.some((session) => session.instance === instance && session.userid === userid);
}

/** Ends the sessions that asked for nothing in a while, each at the moment when its time was over. */
function sendAwaySilent(site: SiteState): void {
  const { records } = site;
  const isSilent = ({ lastseen }: Session) => lastseen + SILENCE <= site.now();
  const silent = records.chatSessions.filter(isSilent).sort((one, other) => one.lastseen - other.lastseen);
  // One by one: `isThere` still counts the silent sessions further down the list, so `exit` is
  // written with a person's last one. Two devices last seen at 100 and 130 give a single `exit`,
  // at 130 + 90 = 220.
  for (const session of silent) {
    // Puts a new array into the records, so callers must read `chatSessions` from there again
    // afterwards.
    records.chatSessions = records.chatSessions.filter((other) => other !== session);
    if (!isThere(site, session)) {
      addMessage(site, session, { system: 1, message: EXIT }, session.lastseen + SILENCE);
    }
  }
}

function addMessage(
  { records: { chatMessages } }: SiteState,
  { instance, userid }: Pick<Session, 'instance' | 'userid'>,
  written: Pick<ChatMessage, 'system' | 'message'>,
  timestamp: UnixSeconds,
): StoredMessage {
  const message = { id: (chatMessages.at(-1)?.id ?? 0) + 1, instance, userid, ...written, timestamp };
  chatMessages.push(message);
  return message;
}
