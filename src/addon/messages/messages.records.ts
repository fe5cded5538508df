import type { Contact, Conversation, Message, MessageSearchResult } from '@contract/messages';
import type { CoreRefusedWork } from '@core/sync/sync-base';

/** One message of a conversation. */
export interface AddonMessagesMessage extends Omit<Message, 'id' | 'userfromfullname' | 'usertofullname'> {
  /** Missing while the message waits on the device. */
  readonly id?: number;
  readonly userfromfullname?: string;
  readonly usertofullname?: string;
  /** Milliseconds since 1970. */
  timecreated: number;
  /** It waits on the device. */
  pending?: boolean;
  /** It waits, but a call has left with it: the site may have it. */
  readonly tried?: boolean;
  /** It lies on the device, since the site did not take it. */
  readonly refused?: CoreRefusedWork;
}

export interface AddonMessagesGetDiscussionResult {
  /** Oldest first. */
  readonly messages: AddonMessagesMessage[];
  /** There are older ones. */
  readonly canLoadMore: boolean;
}

/** A message that waits on the device. */
export interface AddonMessagesOfflineMessage {
  readonly touserid: number;
  /** As typed. */
  readonly smallmessage: string;
  /** Milliseconds since 1970. */
  readonly timecreated: number;
}

export interface AddonMessagesSendMessageResult {
  /** Whether the site has it. Otherwise it waits on the device. */
  readonly sent: boolean;
  readonly message: AddonMessagesOfflineMessage;
}

/** One row of the conversation list. The time is in milliseconds. */
export type AddonMessagesDiscussion = Conversation;
export type AddonMessagesSearchResult = MessageSearchResult;
export type AddonMessagesContact = Contact;
