/*
 * Describes private messages between two users, the contacts list and the settings that govern
 * both. A conversation has no id of its own: the other user's id opens it, marks it as read and
 * addresses a new message. Single messages are marked or deleted by message id instead.
 */
import type { Done, NoArgs, Person, PlainText, UnixSeconds, ZeroOne } from './common';
import type { NotificationComponent } from './notifications';

/**
 * To open one from the list, pass `message.user` as the `userid` of
 * `core_message_get_conversation`.
 */
export interface Conversation {
  fullname: PlainText;
  profileimageurl: string;
  unread: boolean;
  /** The last one; `user` is the other side. */
  message: { user: number; message: string; timecreated: UnixSeconds };
}

export interface Message {
  id: number;
  useridfrom: number;
  useridto: number;
  userfromfullname: PlainText;
  usertofullname: PlainText;
  /** As typed. */
  smallmessage: string;
  text: string;
  timecreated: UnixSeconds;
  read: ZeroOne;
}

export interface Contact extends Person {
  profileimageurlsmall: string;
}

/**
 * Carries both ids: `userid` can open the conversation, `messageid` names the message.
 */
export interface MessageSearchResult {
  userid: number;
  messageid: number;
  fullname: PlainText;
  profileimageurl: string;
  lastmessage: string;
}

export interface MessageFunctions {
  /** Newest first. */
  core_message_get_conversations: { args: NoArgs; answer: { discussions: Conversation[] } };
  /**
   * The position is four offsets, one for each pairing of received or sent with unread or read,
   * and a single `limit` goes with them. There is no total, so `canLoadMore` is what tells whether
   * to ask again.
   */
  core_message_get_conversation: {
    args: {
      userid: number;
      receivedUnreadOffset: number;
      receivedReadOffset: number;
      sentUnreadOffset: number;
      sentReadOffset: number;
      limit: number;
    };
    answer: { messages: Message[]; canLoadMore: boolean };
  };
  core_message_add_message: { args: { touserid: number; text: string }; answer: { messageid: number } };
  core_message_mark_message_read: { args: { messageid: number }; answer: Done };
  /** `userid` is the sender. */
  core_message_mark_all_messages_read: { args: { userid: number }; answer: Done };
  /** For this user only. */
  core_message_delete_message: { args: { messageid: number }; answer: Done };
  /** Counts conversations, not messages. */
  core_message_get_unread_count: { args: NoArgs; answer: { count: number } };
  core_message_get_unread_messages: { args: NoArgs; answer: { messages: Message[] } };
  core_message_search_messages: { args: { text: string }; answer: { results: MessageSearchResult[] } };
  core_message_get_contacts: {
    args: NoArgs;
    /**
     * The outer `contacts` is an object with two lists, so the plain contacts are at
     * `answer.contacts.contacts`.
     */
    answer: { contacts: { contacts: Contact[]; blocked: Contact[] } };
  };
  /**
   * Gives the same type as the contacts list, so one row component can show both.
   */
  core_message_search_users: { args: { text: string }; answer: { users: Contact[] } };
  /**
   * Two separate flags, so a caller has to read both and not infer one from the other.
   */
  core_message_get_contact_state: { args: { userid: number }; answer: { iscontact: boolean; isblocked: boolean } };
  core_message_add_contact: { args: { userid: number }; answer: Done };
  core_message_delete_contact: { args: { userid: number }; answer: Done };
  /**
   * `blocked` carries the wanted state, so this one call both blocks and unblocks, whereas
   * contacts have one call to add and one to delete.
   */
  core_message_mark_user_blocked: { args: { userid: number; blocked: boolean }; answer: Done };
  /**
   * `blocknoncontacts` is written back through `core_user_update_preferences`, under
   * "message_blocknoncontacts".
   */
  core_message_get_preferences: {
    args: NoArgs;
    answer: { blocknoncontacts: boolean; disableall: boolean; components: NotificationComponent[] };
  };
}
