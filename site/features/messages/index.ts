/*
 * Answers the calls for private messages and contacts, and brings the pages and the first records
 * with them. Reading goes through messagesOf or messagesWith, so a user only reaches messages that
 * they wrote or got and have not deleted. Writing goes through findAddressee, which settles who
 * can be written to, and then deliver, which asks whether the addressee wants to hear from the
 * sender. Changes are made on the stored records themselves.
 */
import { html } from 'hono/html';
import { z } from 'zod';
import { refuse } from '../../failure';
import { type UserCall, id, text } from '../../functions/define';
import { findUser, sharedCourses } from '../../functions/users';
import { describeMessagePreferences, hearsOnlyContacts } from '../../notification-preferences';
import { notifyOfMessage } from '../../notify';
import type { Account } from '../../records/accounts';
import type { KeepingFeature } from '../feature';
import { acquaintancesOf, acquaintanceWith, decide } from './acquaintances';
import {
  conversationsOf,
  describeMessage,
  describeUser,
  isUnreadBy,
  messagesOf,
  messagesWith,
  otherSide,
} from './conversations';
import { addMessagePages } from './pages';
import type { MessageRecords, PrivateMessage } from './records';
import { seedMessages } from './seed';

const LONGEST_MESSAGE = 4096;

export const messagesFeature: KeepingFeature<MessageRecords> = {
  functions: {
    core_message_get_conversations: {
      params: {},
      answer: (_args, call) => ({ discussions: conversationsOf(call) }),
    },

    core_message_get_conversation: {
      params: {
        userid: id,
        receivedUnreadOffset: id,
        receivedReadOffset: id,
        sentUnreadOffset: id,
        sentReadOffset: id,
        limit: z.int().positive(),
      },
      answer({ userid, limit, ...offsets }, call) {
        // Splits the conversation into four groups, received or sent and unread or read, which the
        // caller pages through with an offset for each. The limit holds for each group, so a limit
        // of 20 can bring up to 80 messages. They come group by group, newest first only within a
        // group.
        const all = messagesWith(call, userid);
        const parts = [
          { isReceived: true, isRead: false, offset: offsets.receivedUnreadOffset },
          { isReceived: true, isRead: true, offset: offsets.receivedReadOffset },
          { isReceived: false, isRead: false, offset: offsets.sentUnreadOffset },
          { isReceived: false, isRead: true, offset: offsets.sentReadOffset },
        ].map(({ isReceived, isRead, offset }) =>
          all
            .filter(({ useridfrom, timeread }) => (useridfrom === userid) === isReceived && timeread > 0 === isRead)
            .slice(offset),
        );
        return {
          messages: parts.flatMap((part) => part.slice(0, limit).map((message) => describeMessage(call.site, message))),
          canLoadMore: parts.some((part) => part.length > limit),
        };
      },
    },

    core_message_add_message: {
      params: { touserid: id, text: text.max(LONGEST_MESSAGE) },
      answer({ touserid, text: typed }, call) {
        const addressee = findAddressee(call, touserid);
        // Trimming is only for the test; the message is kept as it was typed.
        if (!typed.trim()) {
          refuse('invalidvalue', 'There is nothing in this message.');
        }
        return { messageid: deliver(call, addressee, typed) };
      },
    },

    core_message_mark_message_read: {
      params: { messageid: id },
      answer({ messageid }, call) {
        // Marking a message that the user sent changes nothing and still succeeds.
        markRead(call, [findMessage(call, messageid)]);
        return { status: true };
      },
    },

    core_message_mark_all_messages_read: {
      params: { userid: id },
      answer({ userid }, call) {
        markRead(call, messagesWith(call, userid));
        return { status: true };
      },
    },

    core_message_delete_message: {
      params: { messageid: id },
      answer({ messageid }, call) {
        // The other side keeps the message. Since findMessage no longer finds it for this user, a
        // second try is refused and an id is not entered twice.
        findMessage(call, messageid).deletedby.push(call.account.id);
        return { status: true };
      },
    },

    core_message_get_unread_count: {
      params: {},
      // Counts conversations and not messages: three unread ones from the same person make 1.
      answer: (_args, call) => ({ count: conversationsOf(call).filter(({ unread }) => unread).length }),
    },

    core_message_get_unread_messages: {
      params: {},
      answer(_args, call) {
        const unread = messagesOf(call).filter((message) => isUnreadBy(call, message));
        return { messages: unread.map((message) => describeMessage(call.site, message)) };
      },
    },

    core_message_search_messages: {
      params: { text },
      answer({ text: wanted }, call) {
        // Searches the text as typed, not the markup made from it.
        const found = messagesOf(call).filter((message) => contains(message.text, wanted));
        return {
          results: found.map((message) => {
            const userid = otherSide(call, message);
            return { ...describeUser(call.site, userid), userid, messageid: message.id, lastmessage: message.text };
          }),
        };
      },
    },

    core_message_get_contacts: {
      params: {},
      answer(_args, call) {
        const own = acquaintancesOf(call);
        const list = (wanted: typeof own) =>
          wanted
            .flatMap(({ otherid }) => call.site.account(otherid) ?? [])
            .map((user) => describeContact(call, user))
            .sort((one, other) => one.fullname.localeCompare(other.fullname));
        return {
          contacts: {
            contacts: list(own.filter(({ isContact, isBlocked }) => isContact && !isBlocked)),
            blocked: list(own.filter(({ isBlocked }) => isBlocked)),
          },
        };
      },
    },

    core_message_search_users: {
      params: { text },
      answer({ text: wanted }, call) {
        const { accounts } = call.site.records;
        const people = accounts.filter(({ confirmed, deleted }) => confirmed && !deleted);
        return {
          users: people
            .filter((user) => user !== call.account && sharedCourses(call, user).length)
            .map((user) => describeContact(call, user))
            .filter(({ fullname }) => contains(fullname, wanted))
            .sort((one, other) => one.fullname.localeCompare(other.fullname)),
        };
      },
    },

    core_message_get_contact_state: {
      params: { userid: id },
      answer({ userid }, call) {
        const { isContact, isBlocked } = acquaintanceWith(call, userid);
        return { iscontact: isContact && !isBlocked, isblocked: isBlocked };
      },
    },

    core_message_add_contact: {
      params: { userid: id },
      // Adding somebody also lifts a block. Unlike the two calls below, it needs an account that
      // the user may write to; those take the bare id.
      answer: ({ userid }, call) => decide(call, findAddressee(call, userid), { isContact: true, isBlocked: false }),
    },
    core_message_delete_contact: {
      params: { userid: id },
      answer: ({ userid }, call) => decide(call, { id: userid }, { isContact: false }),
    },
    core_message_mark_user_blocked: {
      params: { userid: id, blocked: z.boolean() },
      // Leaves isContact alone, so lifting the block brings a contact back.
      answer: ({ userid, blocked }, call) => decide(call, { id: userid }, { isBlocked: blocked }),
    },

    core_message_get_preferences: {
      params: {},
      answer: (_args, call) => describeMessagePreferences(call),
    },
  },

  addPages: addMessagePages,
  seed: ({ now }) => seedMessages(now),
};

/** People write to those whom they meet in a course, and to everybody with whom they have begun to talk. */
function findAddressee(call: UserCall, userid: number): Account {
  // An earlier message that the user has not deleted is enough; without one, findUser decides.
  const user = messagesWith(call, userid).length ? call.site.account(userid) : findUser(call, userid);
  if (!user) {
    refuse('userdeleted', 'This account no longer exists.');
  }
  if (user === call.account) {
    refuse('invalidvalue', 'This is you.');
  }
  return user;
}

/** Answers the id of the message. */
function deliver(call: UserCall, addressee: Account, typed: string): number {
  const { site, account } = call;
  const { messages } = site.records;
  // Looked up from the side of the addressee, since their decision counts here and not the
  // sender's.
  const { isContact, isBlocked } = acquaintanceWith({ site, account: addressee }, account.id);
  // A block always refuses. The wish to hear only from contacts does so only when the sender is
  // not one.
  if (isBlocked || (!isContact && hearsOnlyContacts({ site, account: addressee }))) {
    refuse('nopermission', `${addressee.firstname} does not take messages from you.`);
  }
  const message: PrivateMessage = {
    id: (messages.at(-1)?.id ?? 0) + 1,
    useridfrom: account.id,
    useridto: addressee.id,
    text: typed,
    timecreated: site.now(),
    timeread: 0,
    deletedby: [],
  };
  messages.push(message);
  notifyOfMessage(site, addressee, {
    title: describeUser(site, account.id).fullname,
    message: String(html`<p>${typed}</p>`),
    url: `${site.address}/message/index.php?id=${account.id}`,
  });
  return message.id;
}

function markRead(call: UserCall, messages: readonly PrivateMessage[]): void {
  // Skips messages that are already read, so the time of the first reading stays.
  messages.filter((message) => isUnreadBy(call, message)).forEach((message) => (message.timeread = call.site.now()));
}

function findMessage(call: UserCall, messageid: number): PrivateMessage {
  // A message between others fails just like one that does not exist.
  const message = messagesOf(call).find((own) => own.id === messageid);
  if (!message) {
    refuse('notfound', 'There is no such message.');
  }
  return message;
}

function describeContact({ site }: UserCall, user: Account) {
  return { ...site.personOf(user), profileimageurlsmall: site.pictureOf(user) };
}

function contains(text: string, wanted: string): boolean {
  // Ignores case and the blanks around what is wanted. If nothing is left of it, everything
  // matches.
  return text.toLocaleLowerCase().includes(wanted.trim().toLocaleLowerCase());
}
