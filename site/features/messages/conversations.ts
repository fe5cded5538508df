/*
 * Derives conversations from a flat list of messages, as nothing stores a conversation itself. The
 * other functions build on messagesOf, which picks what the user may still see and sets the order,
 * and on otherSide, which tells whom a message was exchanged with. The describe functions turn
 * records into what is sent out, with the text as markup.
 */
import type { Conversation, Message } from '@contract/messages';
import { html } from 'hono/html';
import type { Visitor } from '../../course-access';
import type { SiteState } from '../../state';
import type { PrivateMessage } from './records';

/**
 * The group makes split keep the addresses. The last character may not be punctuation, so a full
 * stop after an address stays outside the link.
 */
const ADDRESS = /(https?:\/\/\S*[^\s.,;:!?)])/;

/** Everything that the user has written or got and not deleted, newest first. */
export function messagesOf({ site, account }: Visitor): PrivateMessage[] {
  return site.records.messages
    .filter(({ useridfrom, useridto }) => useridfrom === account.id || useridto === account.id)
    .filter(({ deletedby }) => !deletedby.includes(account.id))
    .sort((one, other) => other.timecreated - one.timecreated || other.id - one.id);
}

export function messagesWith(visitor: Visitor, userid: number): PrivateMessage[] {
  return messagesOf(visitor).filter((message) => otherSide(visitor, message) === userid);
}

export function otherSide({ account }: Visitor, { useridfrom, useridto }: PrivateMessage): number {
  return useridfrom === account.id ? useridto : useridfrom;
}

export function isUnreadBy({ account }: Visitor, { useridto, timeread }: PrivateMessage): boolean {
  return useridto === account.id && !timeread;
}

/** One for each other user, newest first. */
export function conversationsOf(visitor: Visitor): Conversation[] {
  const messages = messagesOf(visitor);
  // A Set keeps the order of first appearance, so whoever has the newest message comes first.
  const users = new Set(messages.map((message) => otherSide(visitor, message)));
  return [...users].map((user) => {
    const own = messages.filter((message) => otherSide(visitor, message) === user);
    // The user came from these messages, so there is at least one, and the first is the newest.
    const [{ text: message, timecreated }] = own;
    const unread = own.some((other) => isUnreadBy(visitor, other));
    return { ...describeUser(visitor.site, user), unread, message: { user, message, timecreated } };
  });
}

export function describeMessage(site: SiteState, message: PrivateMessage): Message {
  const { id, useridfrom, useridto, text, timecreated, timeread } = message;
  return {
    id,
    useridfrom,
    useridto,
    userfromfullname: describeUser(site, useridfrom).fullname,
    usertofullname: describeUser(site, useridto).fullname,
    smallmessage: text,
    text: toMarkup(text),
    timecreated,
    read: timeread ? 1 : 0,
  };
}

/** Also somebody who has left the school. */
export function describeUser(site: SiteState, userid: number): Pick<Conversation, 'fullname' | 'profileimageurl'> {
  // Looks through the accounts as they are stored, and relies on finding the id there.
  const { fullname, profileimageurl } = site.personOf(site.records.accounts.find(({ id }) => id === userid)!);
  return { fullname, profileimageurl };
}

/** Addresses become links. */
function toMarkup(typed: string): string {
  // After the split, odd places hold addresses and even ones the text between them.
  const parts = typed.split(ADDRESS).map((part, index) => (index % 2 ? html`<a href="${part}">${part}</a>` : part));
  // Breaks are put in after escaping, or they would be escaped too. The pair \r\n is tried first,
  // so it gives one break and not two.
  return String(html`${parts}`).replace(/\r\n|\r|\n/g, '<br>');
}
